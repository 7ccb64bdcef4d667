import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import changeOwner from '@phosphor-icons/core/regular/user-switch.svg' with { loader: 'text' };
import scan from '@phosphor-icons/core/regular/scan.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({ changeOwner, scan });
useCssIcons({ car });
