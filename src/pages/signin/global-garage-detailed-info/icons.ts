import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import add from '@phosphor-icons/core/regular/plus.svg' with { loader: 'text' };
import bin from '@phosphor-icons/core/regular/trash.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ add, bin, edit });
