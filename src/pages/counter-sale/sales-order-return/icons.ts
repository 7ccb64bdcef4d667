import giveBack from '@phosphor-icons/core/regular/arrow-u-up-left.svg' with { loader: 'text' };
import { useIcons } from '../../../app/core/icons';

useIcons({ giveBack });
