import arrowForward from '@phosphor-icons/core/regular/arrow-right.svg' with { loader: 'text' };
import arrowBack from '@phosphor-icons/core/regular/arrow-left.svg' with { loader: 'text' };
import chevronDown from '@phosphor-icons/core/regular/caret-down.svg' with { loader: 'text' };
import date from '@phosphor-icons/core/regular/calendar-blank.svg' with { loader: 'text' };
import chevronUp from '@phosphor-icons/core/regular/caret-up.svg' with { loader: 'text' };
import chevronForward from '@phosphor-icons/core/regular/caret-right.svg' with { loader: 'text' };
import add from '@phosphor-icons/core/regular/plus.svg' with { loader: 'text' };
import done from '@phosphor-icons/core/regular/check.svg' with { loader: 'text' };
import close from '@phosphor-icons/core/regular/x.svg' with { loader: 'text' };
import refresh from '@phosphor-icons/core/regular/arrow-clockwise.svg' with { loader: 'text' };
import search from '@phosphor-icons/core/regular/magnifying-glass.svg' with { loader: 'text' };
import offline from '@phosphor-icons/core/regular/wifi-slash.svg' with { loader: 'text' };
import warning from '@phosphor-icons/core/regular/warning.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

/** The icons of shared components. Pages register theirs in an `icons.ts` in their own folder. */
useIcons({ add, arrowBack, arrowForward, chevronDown, chevronUp, chevronForward, date, done, close, refresh, search, offline, warning });
