import branches from '@phosphor-icons/core/regular/arrows-left-right.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import parts from '@phosphor-icons/core/regular/gear.svg' with { loader: 'text' };
import trash from '@phosphor-icons/core/regular/trash.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ branches, filter, parts, trash });
