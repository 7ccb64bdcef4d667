import document from '@phosphor-icons/core/regular/file-text.svg' with { loader: 'text' };
import download from '@phosphor-icons/core/regular/download-simple.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import giveBack from '@phosphor-icons/core/regular/arrow-u-up-left.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import note from '@phosphor-icons/core/regular/note.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import share from '@phosphor-icons/core/regular/share-network.svg' with { loader: 'text' };
import { useIcons } from '../../app/core/icons';

useIcons({ document, download, edit, giveBack, history, note, options, share });
