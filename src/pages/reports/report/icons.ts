import download from '@phosphor-icons/core/regular/download-simple.svg' with { loader: 'text' };
import report from '@phosphor-icons/core/regular/file-text.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ download, report });
