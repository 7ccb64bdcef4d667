import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import { useIcons } from '../../app/core/icons';

useIcons({ edit });
