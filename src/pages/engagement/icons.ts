import alarm from '@phosphor-icons/core/regular/alarm.svg' with { loader: 'text' };
import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import clock from '@phosphor-icons/core/regular/clock.svg' with { loader: 'text' };
import customer from '@phosphor-icons/core/regular/user.svg' with { loader: 'text' };
import done from '@phosphor-icons/core/regular/check.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import hourglass from '@phosphor-icons/core/regular/hourglass-medium.svg' with { loader: 'text' };
import message from '@phosphor-icons/core/regular/chat-text.svg' with { loader: 'text' };
import note from '@phosphor-icons/core/regular/note.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import phone from '@phosphor-icons/core/regular/phone.svg' with { loader: 'text' };
import rating from '@phosphor-icons/core/fill/star-fill.svg' with { loader: 'text' };
import send from '@phosphor-icons/core/regular/paper-plane-tilt.svg' with { loader: 'text' };
import whatsapp from '@phosphor-icons/core/regular/whatsapp-logo.svg' with { loader: 'text' };
import { useIcons, usePlainIcons } from '../../app/core/icons';

useIcons({ alarm, filter, history, note, rating });
usePlainIcons({ alarm, car, clock, customer, done, history, hourglass, message, options, phone, rating, send, whatsapp });
