import bay from '@phosphor-icons/core/regular/garage.svg' with { loader: 'text' };
import customer from '@phosphor-icons/core/regular/user.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import hourglass from '@phosphor-icons/core/regular/hourglass-medium.svg' with { loader: 'text' };
import inactive from '@phosphor-icons/core/regular/prohibit.svg' with { loader: 'text' };
import order from '@phosphor-icons/core/regular/clipboard-text.svg' with { loader: 'text' };
import play from '@phosphor-icons/core/regular/play.svg' with { loader: 'text' };
import stop from '@phosphor-icons/core/regular/stop.svg' with { loader: 'text' };
import swap from '@phosphor-icons/core/regular/arrows-left-right.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ bay, customer, edit, history, hourglass, inactive, order, play, stop, swap });
