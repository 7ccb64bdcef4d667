import cart from '@phosphor-icons/core/regular/shopping-cart.svg' with { loader: 'text' };
import download from '@phosphor-icons/core/regular/download-simple.svg' with { loader: 'text' };
import plugs from '@phosphor-icons/core/regular/plugs-connected.svg' with { loader: 'text' };
import send from '@phosphor-icons/core/regular/paper-plane-tilt.svg' with { loader: 'text' };
import share from '@phosphor-icons/core/regular/share-network.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ cart, download, plugs, send, share });
