import contract from '@phosphor-icons/core/regular/handshake.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import packageBox from '@phosphor-icons/core/regular/package.svg' with { loader: 'text' };
import quote from '@phosphor-icons/core/regular/quotes.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ contract, edit, history, packageBox, quote });
