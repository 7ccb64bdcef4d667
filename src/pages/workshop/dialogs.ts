import { dialog } from '#core/pages/dialogs';

/** Creates or edits a bay. */
export const bayEditor = dialog(() => import('./create-new-bay/create-new-bay.dialog'), { cssClass: 'vm-small', backdropDismiss: false });

/** Assigns an order to a free bay, or moves it to another bay. */
export const bayAssignment = dialog(() => import('./bay-assign-modal/bay-assign-modal.dialog'));

/** Lets a technician choose the next work. Returns undefined if closed without a choice. */
export const workChooser = dialog(() => import('./work-chooser/work-chooser.dialog'));

/** Lists the garage's working shifts. */
export const shiftMasters = dialog(() => import('./shift-master/shift-master.dialog'));
export const shiftEditor = dialog(() => import('./create-shift/create-shift.dialog'), { cssClass: 'vm-small', backdropDismiss: false });

export const technicianNote = dialog(() => import('./technician-note/technician-note.dialog'), { backdropDismiss: false });
