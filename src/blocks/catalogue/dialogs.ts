import { dialog } from '#core/pages/dialogs';
/** Gives the manufacturer of a part. */
export const manufacturerPicker = dialog(() => import('./select-manufacturer/select-manufacturer.dialog'), { backdropDismiss: false });
export const manufacturerForm = dialog(() => import('./add-manufacturer/add-manufacturer.dialog'), {
  cssClass: 'vm-small',
  backdropDismiss: false,
});
