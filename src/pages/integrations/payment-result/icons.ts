import failure from '@phosphor-icons/core/regular/x-circle.svg' with { loader: 'text' };
import home from '@phosphor-icons/core/regular/house.svg' with { loader: 'text' };
import success from '@phosphor-icons/core/regular/check-circle.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ failure, home, success });
