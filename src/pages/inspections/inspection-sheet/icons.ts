import addCircle from '@phosphor-icons/core/regular/plus-circle.svg' with { loader: 'text' };
import camera from '@phosphor-icons/core/regular/camera.svg' with { loader: 'text' };
import clip from '@phosphor-icons/core/regular/paperclip.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import fold from '@phosphor-icons/core/regular/minus-square.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import pdf from '@phosphor-icons/core/regular/file-pdf.svg' with { loader: 'text' };
import send from '@phosphor-icons/core/regular/paper-plane-tilt.svg' with { loader: 'text' };
import trash from '@phosphor-icons/core/regular/trash.svg' with { loader: 'text' };
import unfold from '@phosphor-icons/core/regular/plus-square.svg' with { loader: 'text' };
import whatsapp from '@phosphor-icons/core/regular/whatsapp-logo.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';
import '../checkpoint-input/icons';

useCssIcons({ addCircle, camera, clip, edit, fold, trash, unfold });
useIcons({ edit, options, pdf, send, trash, whatsapp });
