import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import customer from '@phosphor-icons/core/regular/user.svg' with { loader: 'text' };
import giveBack from '@phosphor-icons/core/regular/arrow-u-up-left.svg' with { loader: 'text' };
import message from '@phosphor-icons/core/regular/chat-text.svg' with { loader: 'text' };
import pdf from '@phosphor-icons/core/regular/file-pdf.svg' with { loader: 'text' };
import phone from '@phosphor-icons/core/regular/phone.svg' with { loader: 'text' };
import whatsapp from '@phosphor-icons/core/regular/whatsapp-logo.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useCssIcons({ car, customer, message, pdf, phone, whatsapp });
useIcons({ giveBack });
