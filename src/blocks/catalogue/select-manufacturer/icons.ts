import addCircle from '@phosphor-icons/core/regular/plus-circle.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ addCircle, edit });
