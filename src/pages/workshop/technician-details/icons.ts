import download from '@phosphor-icons/core/regular/download-simple.svg' with { loader: 'text' };
import technicians from '@phosphor-icons/core/regular/users-three.svg' with { loader: 'text' };
import toolbox from '@phosphor-icons/core/regular/toolbox.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ download, technicians, toolbox });
