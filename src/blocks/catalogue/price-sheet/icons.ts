import bin from '@phosphor-icons/core/regular/trash.svg' with { loader: 'text' };
import cart from '@phosphor-icons/core/regular/shopping-cart.svg' with { loader: 'text' };
import cloudUpload from '@phosphor-icons/core/regular/cloud-arrow-up.svg' with { loader: 'text' };
import done from '@phosphor-icons/core/regular/check.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({ cart, cloudUpload });
useCssIcons({ bin, done, edit });
