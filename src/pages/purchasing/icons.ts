import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import eye from '@phosphor-icons/core/regular/eye.svg' with { loader: 'text' };
import eyeFilled from '@phosphor-icons/core/fill/eye-fill.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import parts from '@phosphor-icons/core/regular/gear.svg' with { loader: 'text' };
import purchase from '@phosphor-icons/core/regular/clipboard-text.svg' with { loader: 'text' };
import userPlus from '@phosphor-icons/core/regular/user-plus.svg' with { loader: 'text' };
import { useIcons } from '../../app/core/icons';

useIcons({ edit, eye, eyeFilled, filter, parts, purchase, userPlus });
