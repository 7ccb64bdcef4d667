import { dialog } from '../../app/core/dialogs';

/** From which days reports are listed. */
export const reportFilter = dialog(() => import('./report-filter/report-filter.dialog'));

/** The technicians of the garage, or of several outlets. */
export const techniciansPicker = dialog(() => import('./select-technicians/select-technicians.dialog'));
