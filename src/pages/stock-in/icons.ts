import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import giveBack from '@phosphor-icons/core/regular/arrow-u-up-left.svg' with { loader: 'text' };
import info from '@phosphor-icons/core/regular/info.svg' with { loader: 'text' };
import truck from '@phosphor-icons/core/regular/truck.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ edit, giveBack, info, truck });
