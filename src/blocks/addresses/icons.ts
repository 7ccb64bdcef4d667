import mapPin from '@phosphor-icons/core/regular/map-pin.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ mapPin });
