import { dialog } from '#core/pages/dialogs';

/** Selects from the garage's frequent recommendations. */
export const recommendationPicker = dialog(() => import('./select-recommendations/select-recommendations.dialog'), {
  backdropDismiss: false,
});

/** The promotions that an item of the cart could be part of. */
export const promotionSuggestions = dialog(() => import('./show-promotion/show-promotion.dialog'));
