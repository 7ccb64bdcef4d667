import camera from '@phosphor-icons/core/regular/camera.svg' with { loader: 'text' };
import image from '@phosphor-icons/core/regular/image.svg' with { loader: 'text' };
import trash from '@phosphor-icons/core/regular/trash.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ camera, image, trash });
