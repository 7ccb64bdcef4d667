import approval from '@phosphor-icons/core/regular/seal-check.svg' with { loader: 'text' };
import audit from '@phosphor-icons/core/regular/clipboard-text.svg' with { loader: 'text' };
import barcode from '@phosphor-icons/core/regular/barcode.svg' with { loader: 'text' };
import bell from '@phosphor-icons/core/regular/bell-ringing.svg' with { loader: 'text' };
import box from '@phosphor-icons/core/regular/package.svg' with { loader: 'text' };
import branches from '@phosphor-icons/core/regular/arrows-left-right.svg' with { loader: 'text' };
import cart from '@phosphor-icons/core/regular/shopping-cart.svg' with { loader: 'text' };
import chart from '@phosphor-icons/core/regular/chart-line-up.svg' with { loader: 'text' };
import edit from '@phosphor-icons/core/regular/pencil-simple.svg' with { loader: 'text' };
import eye from '@phosphor-icons/core/regular/eye.svg' with { loader: 'text' };
import filter from '@phosphor-icons/core/regular/funnel.svg' with { loader: 'text' };
import filterOff from '@phosphor-icons/core/regular/funnel-x.svg' with { loader: 'text' };
import history from '@phosphor-icons/core/regular/clock-counter-clockwise.svg' with { loader: 'text' };
import list from '@phosphor-icons/core/regular/list.svg' with { loader: 'text' };
import options from '@phosphor-icons/core/regular/dots-three-vertical.svg' with { loader: 'text' };
import shop from '@phosphor-icons/core/regular/storefront.svg' with { loader: 'text' };
import sort from '@phosphor-icons/core/regular/arrows-down-up.svg' with { loader: 'text' };
import truck from '@phosphor-icons/core/regular/truck.svg' with { loader: 'text' };
import upload from '@phosphor-icons/core/regular/upload-simple.svg' with { loader: 'text' };
import { useIcons, useCssIcons } from '#core/screen/icons';

useIcons({
  approval,
  audit,
  barcode,
  bell,
  box,
  branches,
  cart,
  chart,
  edit,
  eye,
  filter,
  filterOff,
  history,
  list,
  options,
  shop,
  sort,
  truck,
  upload,
});
useCssIcons({ bell, eye });
