import camera from '@phosphor-icons/core/regular/camera.svg' with { loader: 'text' };
import checked from '@phosphor-icons/core/regular/check-circle.svg' with { loader: 'text' };
import checklist from '@phosphor-icons/core/regular/list-checks.svg' with { loader: 'text' };
import eraser from '@phosphor-icons/core/regular/eraser.svg' with { loader: 'text' };
import { useIcons, usePlainIcons } from '../../app/core/icons';

useIcons({ checked, checklist, eraser });
usePlainIcons({ camera });
