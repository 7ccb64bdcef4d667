import { dialog } from '#core/pages/dialogs';

/** Which branches the figures are about. */
export const outletFilter = dialog(() => import('./outlet-filter/outlet-filter.dialog'));

/** The days that charts are about, and whether a bar stands for a day or a month. */
export const dateFilter = dialog(() => import('./date-filter/date-filter.dialog'), { cssClass: 'vm-small' });
