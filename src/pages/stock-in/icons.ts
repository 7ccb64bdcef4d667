import info from '@phosphor-icons/core/regular/info.svg' with { loader: 'text' };
import { useIcons } from '../../app/core/icons';

useIcons({ info });
