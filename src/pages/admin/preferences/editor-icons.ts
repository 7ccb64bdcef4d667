import bold from '@phosphor-icons/core/regular/text-b.svg' with { loader: 'text' };
import bullet from '@phosphor-icons/core/regular/list-bullets.svg' with { loader: 'text' };
import italic from '@phosphor-icons/core/regular/text-italic.svg' with { loader: 'text' };
import ordered from '@phosphor-icons/core/regular/list-numbers.svg' with { loader: 'text' };
import underline from '@phosphor-icons/core/regular/text-underline.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ bold, bullet, italic, ordered, underline });
