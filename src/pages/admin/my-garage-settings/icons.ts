import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import storefront from '@phosphor-icons/core/regular/storefront.svg' with { loader: 'text' };
import settings from '@phosphor-icons/core/regular/gear-six.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ edit, settings, storefront });
