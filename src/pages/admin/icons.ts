import add from '@phosphor-icons/core/regular/plus.svg' with { loader: 'text' };
import mail from '@phosphor-icons/core/regular/envelope-simple.svg' with { loader: 'text' };
import message from '@phosphor-icons/core/regular/chat-text.svg' with { loader: 'text' };
import person from '@phosphor-icons/core/regular/user-circle.svg' with { loader: 'text' };
import phone from '@phosphor-icons/core/regular/phone.svg' with { loader: 'text' };
import whatsapp from '@phosphor-icons/core/regular/whatsapp-logo.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ add, mail, message, person, phone, whatsapp });
