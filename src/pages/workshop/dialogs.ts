import { dialog } from '#core/pages/dialogs';

/** Makes a bay, or changes the one given. */
export const bayEditor = dialog(() => import('./create-new-bay/create-new-bay.dialog'), { cssClass: 'vm-small', backdropDismiss: false });

/** Puts an order into a free bay, or moves it to another one. */
export const bayAssignment = dialog(() => import('./bay-assign-modal/bay-assign-modal.dialog'));

/** What a technician turns to next; undefined when closed without a choice. */
export const workChooser = dialog(() => import('./work-chooser/work-chooser.dialog'));

/** The garage's working shifts. */
export const shiftMasters = dialog(() => import('./shift-master/shift-master.dialog'));
export const shiftEditor = dialog(() => import('./create-shift/create-shift.dialog'), { cssClass: 'vm-small', backdropDismiss: false });

/** What the technicians should know about a service. */
export const technicianNote = dialog(() => import('./technician-note/technician-note.dialog'), { backdropDismiss: false });
