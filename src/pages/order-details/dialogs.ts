import { dialog } from '../../app/core/dialogs';

/** What the garage knows of a service or part, and what the customer reads about it. */
export const itemDescription = dialog(() => import('./item-description/item-description.dialog'), { backdropDismiss: false });
