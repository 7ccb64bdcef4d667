import { dialog } from '#core/pages/dialogs';

/** The details of a service or part, and its description for the customer. */
export const itemDescription = dialog(() => import('./item-description/item-description.dialog'), { backdropDismiss: false });

/** Internal notes about the services of an order. */
export const orderNotes = dialog(() => import('./order-notes/order-notes.dialog'), { backdropDismiss: false });

/** The bays that an order has used. */
export const orderBays = dialog(() => import('./order-bays/order-bays.dialog'));
