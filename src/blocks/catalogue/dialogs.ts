import { dialog } from '#core/pages/dialogs';
export const manufacturerPicker = dialog(() => import('./select-manufacturer/select-manufacturer.dialog'), { backdropDismiss: false });
export const manufacturerForm = dialog(() => import('./add-manufacturer/add-manufacturer.dialog'), {
  cssClass: 'vm-small',
  backdropDismiss: false,
});
