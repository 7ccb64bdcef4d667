import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import clock from '@phosphor-icons/core/regular/clock.svg' with { loader: 'text' };
import customer from '@phosphor-icons/core/regular/user.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import info from '@phosphor-icons/core/regular/info.svg' with { loader: 'text' };
import message from '@phosphor-icons/core/regular/chat-text.svg' with { loader: 'text' };
import note from '@phosphor-icons/core/regular/note.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import phone from '@phosphor-icons/core/regular/phone.svg' with { loader: 'text' };
import tag from '@phosphor-icons/core/regular/tag.svg' with { loader: 'text' };
import whatsapp from '@phosphor-icons/core/regular/whatsapp-logo.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({ history, note, tag });
useCssIcons({ car, clock, customer, history, info, message, options, phone, whatsapp });
