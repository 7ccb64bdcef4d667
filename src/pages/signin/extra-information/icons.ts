import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import garage from '@phosphor-icons/core/regular/garage.svg' with { loader: 'text' };
import tyre from '@phosphor-icons/core/regular/tire.svg' with { loader: 'text' };
import van from '@phosphor-icons/core/regular/van.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ car, garage, tyre, van });
