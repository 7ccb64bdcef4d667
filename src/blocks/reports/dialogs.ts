import { dialog } from '#core/pages/dialogs';

/** From which days reports are listed. */
export const reportFilter = dialog(() => import('./report-filter/report-filter.dialog'));
