import { dialog } from '#core/pages/dialogs';

/** What the garage knows of a service or part, and what the customer reads about it. */
export const itemDescription = dialog(() => import('./item-description/item-description.dialog'), { backdropDismiss: false });

/** What the staff notes down about the services of an order. */
export const orderNotes = dialog(() => import('./order-notes/order-notes.dialog'), { backdropDismiss: false });

/** The bays that an order stood in. */
export const orderBays = dialog(() => import('./order-bays/order-bays.dialog'));
