import barcode from '@phosphor-icons/core/regular/barcode.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ barcode });
