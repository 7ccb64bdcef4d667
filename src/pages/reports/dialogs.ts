import { dialog } from '#core/pages/dialogs';

/** Chooses technicians of the garage or of several outlets. */
export const techniciansPicker = dialog(() => import('./select-technicians/select-technicians.dialog'));
