import pdf from '@phosphor-icons/core/regular/file-pdf.svg' with { loader: 'text' };
import { usePlainIcons } from '../../app/core/icons';

usePlainIcons({ pdf });
