import { dialog } from '#core/pages/dialogs';

/** Chooses the days whose reports are listed. */
export const reportFilter = dialog(() => import('./report-filter/report-filter.dialog'));
