import { dialog } from '../../app/core/dialogs';

/** From which days reports are listed. */
export const reportFilter = dialog(() => import('./report-filter/report-filter.dialog'));
