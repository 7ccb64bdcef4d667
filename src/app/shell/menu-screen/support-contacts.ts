import { chatLink, isPhone, openLink } from '../../core/device';
import { settings } from '../../core/settings';
import { text } from '../../core/translation';
import type { SheetAction } from '../../core/util';

/** The ways to reach the maker that this installation has, and this device can use. */
export function supportContacts(): SheetAction[] {
  const digits = settings.SUPPORT_PHONE.replace(/\D/g, '');
  if (!digits) return [];
  const calls = [
    { text: text('Call'), icon: 'phone', run: () => openLink(`tel:+${digits}`) },
    { text: text('SMS'), icon: 'chat', run: () => openLink(`sms:+${digits}`) },
  ];
  return [
    ...(isPhone() ? calls : []),
    { text: text('WhatsApp'), icon: 'whatsapp', atOnce: true, run: () => openLink(chatLink(digits, 'Hello')) },
  ];
}
