import box from '@phosphor-icons/core/regular/package.svg' with { loader: 'text' };
import calendar from '@phosphor-icons/core/regular/calendar-check.svg' with { loader: 'text' };
import cart from '@phosphor-icons/core/regular/shopping-cart.svg' with { loader: 'text' };
import chart from '@phosphor-icons/core/regular/chart-line-up.svg' with { loader: 'text' };
import clock from '@phosphor-icons/core/regular/clock.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import message from '@phosphor-icons/core/regular/chat-text.svg' with { loader: 'text' };
import moneyIn from '@phosphor-icons/core/regular/hand-coins.svg' with { loader: 'text' };
import moneyOut from '@phosphor-icons/core/regular/wallet.svg' with { loader: 'text' };
import order from '@phosphor-icons/core/regular/clipboard-text.svg' with { loader: 'text' };
import percent from '@phosphor-icons/core/regular/percent.svg' with { loader: 'text' };
import prohibit from '@phosphor-icons/core/regular/prohibit.svg' with { loader: 'text' };
import receipt from '@phosphor-icons/core/regular/receipt.svg' with { loader: 'text' };
import star from '@phosphor-icons/core/regular/star.svg' with { loader: 'text' };
import tag from '@phosphor-icons/core/regular/tag.svg' with { loader: 'text' };
import toolbox from '@phosphor-icons/core/regular/toolbox.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ box, calendar, cart, chart, clock, filter, message, moneyIn, moneyOut, order, percent, prohibit, receipt, star, tag, toolbox });
