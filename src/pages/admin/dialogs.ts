import { dialog } from '#core/pages/dialogs';

/** What a member of staff may do: gives the role names. */
export const rolePicker = dialog(() => import('./set-roles/set-roles.dialog'), { backdropDismiss: false });

/** A few settings of the garage that belong together. */
export const garageSetting = dialog(() => import('./garage-setting/garage-setting.dialog'), {
  cssClass: 'vm-small',
  backdropDismiss: false,
});
export const subStatusMaster = dialog(() => import('./create-substatus/create-substatus.dialog'), { backdropDismiss: false });
/** One of the garage's people. */
export const userPicker = dialog(() => import('./select-user/select-user.dialog'));
