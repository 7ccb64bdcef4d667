import document from '@phosphor-icons/core/regular/file-text.svg' with { loader: 'text' };
import download from '@phosphor-icons/core/regular/download-simple.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import mail from '@phosphor-icons/core/regular/envelope-simple.svg' with { loader: 'text' };
import send from '@phosphor-icons/core/regular/paper-plane-tilt.svg' with { loader: 'text' };
import phone from '@phosphor-icons/core/regular/phone.svg' with { loader: 'text' };
import add from '@phosphor-icons/core/regular/plus.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ add, document, download, edit, mail, phone, send });
