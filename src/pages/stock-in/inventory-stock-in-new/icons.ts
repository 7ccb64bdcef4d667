import barcode from '@phosphor-icons/core/regular/barcode.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ barcode, edit, history, options });
