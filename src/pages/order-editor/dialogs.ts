import { dialog } from '#core/pages/dialogs';

/** Out of what the garage often recommends. */
export const recommendationPicker = dialog(() => import('./select-recommendations/select-recommendations.dialog'), {
  backdropDismiss: false,
});

/** What an item of the cart could take part in. */
export const promotionSuggestions = dialog(() => import('./show-promotion/show-promotion.dialog'));
