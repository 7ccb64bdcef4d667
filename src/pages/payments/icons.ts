import cart from '@phosphor-icons/core/regular/shopping-cart.svg' with { loader: 'text' };
import check from '@phosphor-icons/core/regular/check.svg' with { loader: 'text' };
import copy from '@phosphor-icons/core/regular/copy.svg' with { loader: 'text' };
import download from '@phosphor-icons/core/regular/download-simple.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import pdf from '@phosphor-icons/core/regular/file-pdf.svg' with { loader: 'text' };
import wallet from '@phosphor-icons/core/regular/wallet.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({ cart, copy, download, edit, filter, wallet });
useCssIcons({ check, pdf });
