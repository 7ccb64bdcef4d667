import arrowDown from '@phosphor-icons/core/regular/arrow-down.svg' with { loader: 'text' };
import arrowUp from '@phosphor-icons/core/regular/arrow-up.svg' with { loader: 'text' };
import document from '@phosphor-icons/core/regular/file-text.svg' with { loader: 'text' };
import download from '@phosphor-icons/core/regular/download-simple.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import giveBack from '@phosphor-icons/core/regular/arrow-u-up-left.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import info from '@phosphor-icons/core/regular/info.svg' with { loader: 'text' };
import money from '@phosphor-icons/core/regular/money.svg' with { loader: 'text' };
import note from '@phosphor-icons/core/regular/note.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import receipt from '@phosphor-icons/core/regular/receipt.svg' with { loader: 'text' };
import share from '@phosphor-icons/core/regular/share-network.svg' with { loader: 'text' };
import swap from '@phosphor-icons/core/regular/arrows-left-right.svg' with { loader: 'text' };
import truck from '@phosphor-icons/core/regular/truck.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({
  arrowDown,
  arrowUp,
  document,
  download,
  edit,
  filter,
  giveBack,
  history,
  info,
  money,
  note,
  options,
  receipt,
  share,
  swap,
  truck,
});
