import arrowForward from '@phosphor-icons/core/regular/arrow-right.svg' with { loader: 'text' };
import barcode from '@phosphor-icons/core/regular/barcode.svg' with { loader: 'text' };
import cart from '@phosphor-icons/core/regular/shopping-cart.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ arrowForward, barcode, cart, filter });
