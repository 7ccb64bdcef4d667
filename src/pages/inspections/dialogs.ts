import { dialog } from '#core/pages/dialogs';

/** Asks why an order or inspection is cancelled, or why an invoice is made void. */
export const reason = dialog(() => import('./reason/reason.dialog'), { backdropDismiss: false });

/** Asks why the customer rejects a service or part that an inspection proposes. */
export const rejectionReason = dialog(() => import('./rejection-reason/rejection-reason.dialog'), { backdropDismiss: false });

/** Edits the garage's note on a checkpoint. Returns undefined if cancelled. */
export const inspectionNote = dialog(() => import('./inspection-notes/inspection-notes.dialog'), { backdropDismiss: false });

/** Lets the user draw on a photo and returns the URL of the stored result. */
export const drawOnPicture = dialog(() => import('./image-signature/image-signature.page'), { backdropDismiss: false });

export const newChecklist = dialog(() => import('./create-checklist/create-checklist.dialog'), { cssClass: 'vm-small' });
export const checkpointEditor = dialog(() => import('./add-checklist-task/add-checklist-task.dialog'), { cssClass: 'vm-small' });
