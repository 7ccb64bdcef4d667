import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import steps from '@phosphor-icons/core/regular/steps.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ edit, steps });
