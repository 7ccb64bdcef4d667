import tag from '@phosphor-icons/core/regular/tag.svg' with { loader: 'text' };
import trash from '@phosphor-icons/core/regular/trash.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ tag, trash });
