import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import cart from '@phosphor-icons/core/regular/shopping-cart.svg' with { loader: 'text' };
import customer from '@phosphor-icons/core/regular/user.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ car, cart, customer, edit });
