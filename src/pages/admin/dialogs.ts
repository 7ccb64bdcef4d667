import { dialog } from '#core/pages/dialogs';

/** Chooses the roles of a user and returns their names. */
export const rolePicker = dialog(() => import('./set-roles/set-roles.dialog'), { backdropDismiss: false });

/** Edits a group of related settings, such as those for tax. */
export const garageSetting = dialog(() => import('./garage-setting/garage-setting.dialog'), {
  cssClass: 'vm-small',
  backdropDismiss: false,
});
export const subStatusMaster = dialog(() => import('./create-substatus/create-substatus.dialog'), { backdropDismiss: false });
export const userPicker = dialog(() => import('./select-user/select-user.dialog'));
