import garage from '@phosphor-icons/core/regular/garage.svg' with { loader: 'text' };
import mapMarker from '@phosphor-icons/core/regular/map-pin.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ garage, mapMarker });
