import camera from '@phosphor-icons/core/regular/camera.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ camera, history });
