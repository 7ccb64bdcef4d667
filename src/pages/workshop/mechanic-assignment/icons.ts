import cart from '@phosphor-icons/core/regular/shopping-cart.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import language from '@phosphor-icons/core/regular/translate.svg' with { loader: 'text' };
import leave from '@phosphor-icons/core/regular/sign-out.svg' with { loader: 'text' };
import folded from '@phosphor-icons/core/regular/caret-down.svg' with { loader: 'text' };
import unfolded from '@phosphor-icons/core/regular/caret-up.svg' with { loader: 'text' };
import technician from '@phosphor-icons/core/regular/user.svg' with { loader: 'text' };
import technicians from '@phosphor-icons/core/regular/users-three.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({ cart, language, leave, options, technicians });
useCssIcons({ folded, unfolded, technician });
