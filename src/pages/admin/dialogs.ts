import { dialog } from '../../app/core/dialogs';

/** What a member of staff may do: gives the role names. */
export const rolePicker = dialog(() => import('./set-roles/set-roles.dialog'), { backdropDismiss: false });
