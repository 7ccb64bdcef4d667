import board from '@phosphor-icons/core/regular/kanban.svg' with { loader: 'text' };
import cart from '@phosphor-icons/core/regular/shopping-cart.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import gatePass from '@phosphor-icons/core/regular/identification-card.svg' with { loader: 'text' };
import giveBack from '@phosphor-icons/core/regular/arrow-u-up-left.svg' with { loader: 'text' };
import healthCard from '@phosphor-icons/core/regular/heartbeat.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import note from '@phosphor-icons/core/regular/note.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import payment from '@phosphor-icons/core/regular/money.svg' with { loader: 'text' };
import sort from '@phosphor-icons/core/regular/arrows-down-up.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({ board, cart, filter, gatePass, giveBack, healthCard, history, note, payment, sort });
useCssIcons({ options });
