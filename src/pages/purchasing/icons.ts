import eye from '@phosphor-icons/core/regular/eye.svg' with { loader: 'text' };
import purchase from '@phosphor-icons/core/regular/clipboard-text.svg' with { loader: 'text' };
import { useIcons } from '../../app/core/icons';

useIcons({ eye, purchase });
