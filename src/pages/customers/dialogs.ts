import { dialog } from '#core/pages/dialogs';
/** A hand that rests beside the pad doesn't close it. */
export const customerSignature = dialog(() => import('./customer-signature/customer-signature.dialog'), {
  cssClass: 'vm-small vm-broad',
  backdropDismiss: false,
});
/** Adds a tag of orders or of customers, or edits one. */
export const tagEditor = dialog(() => import('./create-garage-tag/create-garage-tag.dialog'), { backdropDismiss: false });
/** What a customer may owe, and the discounts that go with it. */
export const customerCredit = dialog(() => import('./customer-credit/customer-credit.dialog'), { backdropDismiss: false });
/** A customer without a vehicle, added on the spot. */
export const quickCustomer = dialog(() => import('./add-customer-modal/add-customer-modal.dialog'), { backdropDismiss: false });
/** Where somebody lives, and the way there. */
export const addressView = dialog(() => import('./address-view/address-view.dialog'), { cssClass: 'vm-small' });
