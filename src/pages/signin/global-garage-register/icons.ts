import arrowForward from '@phosphor-icons/core/regular/arrow-right.svg' with { loader: 'text' };
import bicycle from '@phosphor-icons/core/regular/bicycle.svg' with { loader: 'text' };
import camera from '@phosphor-icons/core/regular/camera.svg' with { loader: 'text' };
import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ arrowForward, bicycle, camera, car });
