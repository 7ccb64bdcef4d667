import download from '@phosphor-icons/core/regular/download-simple.svg' with { loader: 'text' };
import imageBroken from '@phosphor-icons/core/regular/image-broken.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({ download, imageBroken });
