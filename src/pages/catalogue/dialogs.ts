import { dialog } from '#core/pages/dialogs';

/** Creates a tax category, or edits the one that is given. */
export const taxCategoryForm = dialog(() => import('./create-global-tax-cat/create-global-tax-cat.dialog'), { cssClass: 'vm-small' });
/** Gives the manufacturer of a part, for the older part form. */
export const olderManufacturerPicker = dialog(() => import('./manufacturer/manufacturer.dialog'), { backdropDismiss: false });
/** Shows a part or a service as it was after each change. */
export const masterTimeline = dialog(() => import('./master-audit-history/master-audit-history.dialog'));
/** Creates a part and gives it back. */
export const partForm = dialog(() => import('./add-part/add-part.dialog'), { backdropDismiss: false });
/** Creates a service, or edits or deletes the one that is given; answers it as it is stored then. */
export const serviceForm = dialog(() => import('./add-service-modal/add-service-modal.dialog'), { backdropDismiss: false });
