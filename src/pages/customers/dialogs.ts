import { dialog } from '#core/pages/dialogs';
/** Stays open when the user touches the screen next to it, since the hand may rest there while signing. */
export const customerSignature = dialog(() => import('./customer-signature/customer-signature.dialog'), {
  cssClass: 'vm-small vm-broad',
  backdropDismiss: false,
});
/** Creates or edits a tag for orders or for customers. */
export const tagEditor = dialog(() => import('./create-garage-tag/create-garage-tag.dialog'), { backdropDismiss: false });
/** Edits the credit limit of a customer, and the discounts that go with it. */
export const customerCredit = dialog(() => import('./customer-credit/customer-credit.dialog'), { backdropDismiss: false });
/** Adds a customer without a vehicle. */
export const quickCustomer = dialog(() => import('./add-customer-modal/add-customer-modal.dialog'), { backdropDismiss: false });
/** Shows an address, with a link to the map. */
export const addressView = dialog(() => import('./address-view/address-view.dialog'), { cssClass: 'vm-small' });
