import arrowForward from '@phosphor-icons/core/regular/arrow-right.svg' with { loader: 'text' };
import add from '@phosphor-icons/core/regular/plus.svg' with { loader: 'text' };
import { useIcons } from '../core/icons';

useIcons({ add, arrowForward });
