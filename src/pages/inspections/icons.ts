import eraser from '@phosphor-icons/core/regular/eraser.svg' with { loader: 'text' };
import { useIcons } from '../../app/core/icons';

useIcons({ eraser });
