import box from '@phosphor-icons/core/regular/package.svg' with { loader: 'text' };
import boxFill from '@phosphor-icons/core/fill/package-fill.svg' with { loader: 'text' };
import home from '@phosphor-icons/core/regular/house.svg' with { loader: 'text' };
import homeFill from '@phosphor-icons/core/fill/house-fill.svg' with { loader: 'text' };
import more from '@phosphor-icons/core/regular/squares-four.svg' with { loader: 'text' };
import moreFill from '@phosphor-icons/core/fill/squares-four-fill.svg' with { loader: 'text' };
import wallet from '@phosphor-icons/core/regular/wallet.svg' with { loader: 'text' };
import walletFill from '@phosphor-icons/core/fill/wallet-fill.svg' with { loader: 'text' };
import { useCssIcons } from '#core/screen/icons';

useCssIcons({ box, boxFill, home, homeFill, more, moreFill, wallet, walletFill });
