import { dialog } from '#core/pages/dialogs';

/** What the technicians should know about a service. */
export const technicianNote = dialog(() => import('./reason/technician-note.dialog'), { backdropDismiss: false });
