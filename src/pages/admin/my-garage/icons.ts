import bays from '@phosphor-icons/core/regular/garage.svg' with { loader: 'text' };
import box from '@phosphor-icons/core/regular/package.svg' with { loader: 'text' };
import calendar from '@phosphor-icons/core/regular/calendar-check.svg' with { loader: 'text' };
import car from '@phosphor-icons/core/regular/car.svg' with { loader: 'text' };
import checklist from '@phosphor-icons/core/regular/list-checks.svg' with { loader: 'text' };
import storefront from '@phosphor-icons/core/regular/storefront.svg' with { loader: 'text' };
import list from '@phosphor-icons/core/regular/list.svg' with { loader: 'text' };
import packages from '@phosphor-icons/core/regular/gift.svg' with { loader: 'text' };
import plugs from '@phosphor-icons/core/regular/plugs-connected.svg' with { loader: 'text' };
import preferences from '@phosphor-icons/core/regular/sliders-horizontal.svg' with { loader: 'text' };
import qrCode from '@phosphor-icons/core/regular/qr-code.svg' with { loader: 'text' };
import staff from '@phosphor-icons/core/regular/users.svg' with { loader: 'text' };
import change from '@phosphor-icons/core/regular/swap.svg' with { loader: 'text' };
import tag from '@phosphor-icons/core/regular/tag.svg' with { loader: 'text' };
import template from '@phosphor-icons/core/regular/file-text.svg' with { loader: 'text' };
import upload from '@phosphor-icons/core/regular/upload-simple.svg' with { loader: 'text' };
import warehouse from '@phosphor-icons/core/regular/warehouse.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';

useIcons({
  bays,
  box,
  calendar,
  car,
  change,
  checklist,
  list,
  packages,
  plugs,
  preferences,
  qrCode,
  staff,
  storefront,
  tag,
  template,
  upload,
  warehouse,
});
