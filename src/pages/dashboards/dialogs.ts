import { dialog } from '#core/pages/dialogs';

/** Chooses the branches whose figures are shown. */
export const outletFilter = dialog(() => import('./outlet-filter/outlet-filter.dialog'));

/** Chooses the period of the charts, and whether each bar shows a day or a month. */
export const dateFilter = dialog(() => import('./date-filter/date-filter.dialog'), { cssClass: 'vm-small' });
