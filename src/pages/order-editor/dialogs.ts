import { dialog } from '../../app/core/dialogs';

/** Out of what the garage often recommends. */
export const recommendationPicker = dialog(() => import('./select-recommendations/select-recommendations.dialog'), {
  backdropDismiss: false,
});
