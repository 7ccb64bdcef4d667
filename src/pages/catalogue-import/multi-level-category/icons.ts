import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import steps from '@phosphor-icons/core/regular/steps.svg' with { loader: 'text' };
import trash from '@phosphor-icons/core/regular/trash.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({ steps });
useCssIcons({ edit, trash });
