/*
 * Loads SVG files as text and registers them under the names that the templates use. It runs on
 * import, so a page only has to import it.
 */
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import tankEmpty from '@phosphor-icons/core/regular/gas-can.svg' with { loader: 'text' };
import tankFull from '@phosphor-icons/core/regular/gas-pump.svg' with { loader: 'text' };
import due from '@phosphor-icons/core/regular/hand-coins.svg' with { loader: 'text' };
import contract from '@phosphor-icons/core/regular/handshake.svg' with { loader: 'text' };
import unlock from '@phosphor-icons/core/regular/lock-open.svg' with { loader: 'text' };
import qrCode from '@phosphor-icons/core/regular/qr-code.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

// The keys become the icon names; templates write tankEmpty as tank-empty.
useIcons({ contract, due, history, qrCode, tankEmpty, tankFull, unlock });
