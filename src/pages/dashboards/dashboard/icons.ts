import arrowForward from '@phosphor-icons/core/regular/arrow-right.svg' with { loader: 'text' };
import calendar from '@phosphor-icons/core/regular/calendar-check.svg' with { loader: 'text' };
import chat from '@phosphor-icons/core/regular/chats.svg' with { loader: 'text' };
import checklist from '@phosphor-icons/core/regular/list-checks.svg' with { loader: 'text' };
import completed from '@phosphor-icons/core/regular/seal-check.svg' with { loader: 'text' };
import dashboard from '@phosphor-icons/core/regular/chart-bar.svg' with { loader: 'text' };
import due from '@phosphor-icons/core/regular/hand-coins.svg' with { loader: 'text' };
import newOrder from '@phosphor-icons/core/regular/note-pencil.svg' with { loader: 'text' };
import order from '@phosphor-icons/core/regular/clipboard-text.svg' with { loader: 'text' };
import refresh from '@phosphor-icons/core/regular/arrow-clockwise.svg' with { loader: 'text' };
import shop from '@phosphor-icons/core/regular/storefront.svg' with { loader: 'text' };
import vehicle from '@phosphor-icons/core/regular/car-profile.svg' with { loader: 'text' };
import work from '@phosphor-icons/core/regular/wrench.svg' with { loader: 'text' };
import { useCssIcons } from '#core/screen/icons';

useCssIcons({ arrowForward, calendar, chat, checklist, completed, dashboard, due, newOrder, order, refresh, shop, vehicle, work });
