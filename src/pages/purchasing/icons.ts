import download from '@phosphor-icons/core/regular/download-simple.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import eye from '@phosphor-icons/core/regular/eye.svg' with { loader: 'text' };
import eyeFilled from '@phosphor-icons/core/fill/eye-fill.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import parts from '@phosphor-icons/core/regular/gear.svg' with { loader: 'text' };
import purchase from '@phosphor-icons/core/regular/clipboard-text.svg' with { loader: 'text' };
import trash from '@phosphor-icons/core/regular/trash.svg' with { loader: 'text' };
import userPlus from '@phosphor-icons/core/regular/user-plus.svg' with { loader: 'text' };
import whatsapp from '@phosphor-icons/core/regular/whatsapp-logo.svg' with { loader: 'text' };
import xCircle from '@phosphor-icons/core/regular/x-circle.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ download, edit, eye, eyeFilled, filter, options, parts, purchase, trash, userPlus, whatsapp, xCircle });
