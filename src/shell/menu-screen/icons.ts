import appointments from '@phosphor-icons/core/regular/calendar-check.svg' with { loader: 'text' };
import bell from '@phosphor-icons/core/regular/bell-ringing.svg' with { loader: 'text' };
import box from '@phosphor-icons/core/regular/package.svg' with { loader: 'text' };
import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import chart from '@phosphor-icons/core/regular/chart-line-up.svg' with { loader: 'text' };
import chat from '@phosphor-icons/core/regular/chats.svg' with { loader: 'text' };
import customers from '@phosphor-icons/core/regular/users-three.svg' with { loader: 'text' };
import dashboard from '@phosphor-icons/core/regular/chart-bar.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import exportFile from '@phosphor-icons/core/regular/export.svg' with { loader: 'text' };
import feedback from '@phosphor-icons/core/regular/star.svg' with { loader: 'text' };
import globe from '@phosphor-icons/core/regular/globe.svg' with { loader: 'text' };
import help from '@phosphor-icons/core/regular/question.svg' with { loader: 'text' };
import hourglass from '@phosphor-icons/core/regular/hourglass-medium.svg' with { loader: 'text' };
import link from '@phosphor-icons/core/regular/link.svg' with { loader: 'text' };
import logOut from '@phosphor-icons/core/regular/sign-out.svg' with { loader: 'text' };
import message from '@phosphor-icons/core/regular/chat-text.svg' with { loader: 'text' };
import phone from '@phosphor-icons/core/regular/phone.svg' with { loader: 'text' };
import plugs from '@phosphor-icons/core/regular/plugs-connected.svg' with { loader: 'text' };
import prohibit from '@phosphor-icons/core/regular/prohibit.svg' with { loader: 'text' };
import purchase from '@phosphor-icons/core/regular/clipboard-text.svg' with { loader: 'text' };
import settings from '@phosphor-icons/core/regular/gear-six.svg' with { loader: 'text' };
import shield from '@phosphor-icons/core/regular/shield-check.svg' with { loader: 'text' };
import shop from '@phosphor-icons/core/regular/storefront.svg' with { loader: 'text' };
import ticket from '@phosphor-icons/core/regular/ticket.svg' with { loader: 'text' };
import toolbox from '@phosphor-icons/core/regular/toolbox.svg' with { loader: 'text' };
import truck from '@phosphor-icons/core/regular/truck.svg' with { loader: 'text' };
import wallet from '@phosphor-icons/core/regular/wallet.svg' with { loader: 'text' };
import whatsapp from '@phosphor-icons/core/regular/whatsapp-logo.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({
  appointments,
  bell,
  box,
  car,
  chart,
  chat,
  customers,
  dashboard,
  edit,
  exportFile,
  feedback,
  globe,
  help,
  hourglass,
  link,
  logOut,
  message,
  phone,
  plugs,
  prohibit,
  purchase,
  settings,
  shield,
  shop,
  ticket,
  toolbox,
  truck,
  wallet,
  whatsapp,
});
