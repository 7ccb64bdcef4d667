import help from '@phosphor-icons/core/regular/question.svg' with { loader: 'text' };
import info from '@phosphor-icons/core/regular/info.svg' with { loader: 'text' };
import subRole from '@phosphor-icons/core/regular/arrow-elbow-down-right.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ subRole, help, info });
