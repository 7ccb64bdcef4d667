import vehicle from '@phosphor-icons/core/regular/car-profile.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import customer from '@phosphor-icons/core/regular/user.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ customer, edit, vehicle });
