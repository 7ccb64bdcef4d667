import camera from '@phosphor-icons/core/regular/camera.svg' with { loader: 'text' };
import checked from '@phosphor-icons/core/regular/check-circle.svg' with { loader: 'text' };
import xCircle from '@phosphor-icons/core/regular/x-circle.svg' with { loader: 'text' };
import checklist from '@phosphor-icons/core/regular/list-checks.svg' with { loader: 'text' };
import copy from '@phosphor-icons/core/regular/copy.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import eraser from '@phosphor-icons/core/regular/eraser.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import trash from '@phosphor-icons/core/regular/trash.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({ checked, checklist, copy, edit, eraser, options, trash, xCircle });
useCssIcons({ camera });
