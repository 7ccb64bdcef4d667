import { dialog } from '#core/pages/dialogs';

/** Why an order or an inspection is cancelled or an invoice made void. */
export const reason = dialog(() => import('./reason/reason.dialog'), { backdropDismiss: false });

/** Why a customer doesn't want what an inspection proposed. */
export const rejectionReason = dialog(() => import('./rejection-reason/rejection-reason.dialog'), { backdropDismiss: false });

/** The garage's note on a checkpoint; undefined when cancelled. */
export const inspectionNote = dialog(() => import('./inspection-notes/inspection-notes.dialog'), { backdropDismiss: false });

/** Takes a photo, lets somebody draw on it and answers the address of the stored result. */
export const drawOnPicture = dialog(() => import('./image-signature/image-signature.page'), { backdropDismiss: false });

export const newChecklist = dialog(() => import('./create-checklist/create-checklist.dialog'), { cssClass: 'vm-small' });
/** One checkpoint of a checklist's section. */
export const checkpointEditor = dialog(() => import('./add-checklist-task/add-checklist-task.dialog'), { cssClass: 'vm-small' });
