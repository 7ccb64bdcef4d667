import { dialog } from '#core/pages/dialogs';

export const countryPicker = dialog(() => import('./select-country/select-country.dialog'), { backdropDismiss: false });
export const tagPicker = dialog(() => import('./select-tags/select-tags.dialog'));
/** Chooses one or several customers, or the new owner of a vehicle. */
export const customerPicker = dialog(() => import('./select-customer/select-customer.dialog'), { backdropDismiss: false });
export const addressSearch = dialog(() => import('./customer-address-search/customer-address-search.dialog'), { backdropDismiss: false });
