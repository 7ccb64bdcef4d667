/*
 * Registers the icons for the page that says what wasn't chosen. The names must match the `icon`
 * values in its `CHOICES`. Those are plain strings, so the compiler doesn't notice a name that is
 * used there but not registered here.
 */
import bay from '@phosphor-icons/core/regular/garage.svg' with { loader: 'text' };
import box from '@phosphor-icons/core/regular/package.svg' with { loader: 'text' };
import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import customer from '@phosphor-icons/core/regular/user.svg' with { loader: 'text' };
import insurer from '@phosphor-icons/core/regular/shield-check.svg' with { loader: 'text' };
import order from '@phosphor-icons/core/regular/clipboard-text.svg' with { loader: 'text' };
import ticket from '@phosphor-icons/core/regular/ticket.svg' with { loader: 'text' };
import truck from '@phosphor-icons/core/regular/truck.svg' with { loader: 'text' };
import wallet from '@phosphor-icons/core/regular/wallet.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ bay, box, car, customer, insurer, order, ticket, truck, wallet });
