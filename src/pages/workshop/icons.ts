import bay from '@phosphor-icons/core/regular/garage.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import hourglass from '@phosphor-icons/core/regular/hourglass-medium.svg' with { loader: 'text' };
import inactive from '@phosphor-icons/core/regular/prohibit.svg' with { loader: 'text' };
import { useIcons } from '../../app/core/icons';

useIcons({ bay, edit, history, hourglass, inactive });
