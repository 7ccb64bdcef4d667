/*
 * Builds the support contacts for the menu's action sheet. Each candidate carries its condition in
 * `if`, which is evaluated once per call. The result may be empty, and then the menu shows no
 * support entry.
 */
import type { ChatService } from '#core/messages/chat';
import { chatLink, isPhone, openLink } from '#core/screen/device';
import { settings } from '#core/backend/settings';
import { text } from '#core/words/text';
import type { SheetAction } from '#core/messages/util';

/** The ways to contact the support team that are configured and available on this device. */
export function supportContacts(chat: ChatService): SheetAction[] {
  // '+1 (555) 010-0199' becomes '15550100199'. The links put the plus back, so the setting must
  // include the country code.
  const digits = settings.SUPPORT_PHONE.replace(/\D/g, '');
  const contacts: (SheetAction & { if: boolean })[] = [
    { text: text('Chat'), icon: 'chat', run: () => chat.open(), if: chat.isAvailable },
    { text: text('Call'), icon: 'phone', run: () => openLink(`tel:+${digits}`), if: !!digits && isPhone() },
    { text: text('SMS'), icon: 'message', run: () => openLink(`sms:+${digits}`), if: !!digits && isPhone() },
    { text: text('WhatsApp'), icon: 'whatsapp', run: () => openLink(chatLink(digits, 'Hello')), immediate: true, if: !!digits },
  ];
  return contacts.filter((contact) => contact.if);
}
