import book from '@phosphor-icons/core/regular/calendar-plus.svg' with { loader: 'text' };
import cancelled from '@phosphor-icons/core/regular/calendar-x.svg' with { loader: 'text' };
import cart from '@phosphor-icons/core/regular/shopping-cart.svg' with { loader: 'text' };
import chevronBack from '@phosphor-icons/core/regular/caret-left.svg' with { loader: 'text' };
import converted from '@phosphor-icons/core/regular/calendar-check.svg' with { loader: 'text' };
import copy from '@phosphor-icons/core/regular/copy.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import globe from '@phosphor-icons/core/regular/globe.svg' with { loader: 'text' };
import month from '@phosphor-icons/core/regular/calendar-dots.svg' with { loader: 'text' };
import open from '@phosphor-icons/core/regular/caret-down.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import place from '@phosphor-icons/core/regular/map-pin.svg' with { loader: 'text' };
import send from '@phosphor-icons/core/regular/paper-plane-tilt.svg' with { loader: 'text' };
import today from '@phosphor-icons/core/regular/arrow-line-down.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({ book, cancelled, cart, chevronBack, converted, copy, filter, globe, month, options, send, today });
useCssIcons({ open, place });
