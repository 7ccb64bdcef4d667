import { dialog } from '#core/pages/dialogs';

/** Creates a tax category, or edits `category_data`. */
export const taxCategoryForm = dialog(() => import('./create-global-tax-cat/create-global-tax-cat.dialog'), { cssClass: 'vm-small' });
/** Chooses the manufacturer in the older part form. */
export const olderManufacturerPicker = dialog(() => import('./manufacturer/manufacturer.dialog'), { backdropDismiss: false });
/** Shows a part or service as it was after each change. */
export const masterTimeline = dialog(() => import('./master-audit-history/master-audit-history.dialog'));
/** Creates a part and returns it. */
export const partForm = dialog(() => import('./add-part/add-part.dialog'), { backdropDismiss: false });
/** Creates, edits or deletes a service and returns it as it is stored then. */
export const serviceForm = dialog(() => import('./add-service-modal/add-service-modal.dialog'), { backdropDismiss: false });
