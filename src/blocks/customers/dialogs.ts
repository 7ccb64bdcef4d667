import { dialog } from '#core/pages/dialogs';

export const countryPicker = dialog(() => import('./select-country/select-country.dialog'), { backdropDismiss: false });
/** The tag of a customer. */
export const tagPicker = dialog(() => import('./select-tags/select-tags.dialog'));
/** One of the garage's customers or several, or the new owner of a vehicle. */
export const customerPicker = dialog(() => import('./select-customer/select-customer.dialog'), { backdropDismiss: false });
/** Finds an address on the map. */
export const addressSearch = dialog(() => import('./customer-address-search/customer-address-search.dialog'), { backdropDismiss: false });
