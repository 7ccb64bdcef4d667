import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import customer from '@phosphor-icons/core/regular/user.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import note from '@phosphor-icons/core/regular/note.svg' with { loader: 'text' };
import odometer from '@phosphor-icons/core/regular/gauge.svg' with { loader: 'text' };
import order from '@phosphor-icons/core/regular/clipboard-text.svg' with { loader: 'text' };
import packageBox from '@phosphor-icons/core/regular/package.svg' with { loader: 'text' };
import promotion from '@phosphor-icons/core/regular/seal-percent.svg' with { loader: 'text' };
import qrCode from '@phosphor-icons/core/regular/qr-code.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ car, customer, edit, note, odometer, order, packageBox, promotion, qrCode });
