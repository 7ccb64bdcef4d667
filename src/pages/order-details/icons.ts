import clock from '@phosphor-icons/core/regular/clock.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import message from '@phosphor-icons/core/regular/chat-text.svg' with { loader: 'text' };
import note from '@phosphor-icons/core/regular/note.svg' with { loader: 'text' };
import phone from '@phosphor-icons/core/regular/phone.svg' with { loader: 'text' };
import whatsapp from '@phosphor-icons/core/regular/whatsapp-logo.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ clock, edit, history, message, note, phone, whatsapp });
