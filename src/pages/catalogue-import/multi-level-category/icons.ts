import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import steps from '@phosphor-icons/core/regular/steps.svg' with { loader: 'text' };
import trash from '@phosphor-icons/core/regular/trash.svg' with { loader: 'text' };
import { useIcons, usePlainIcons } from '#core/screen/icons';

useIcons({ steps });
usePlainIcons({ edit, trash });
