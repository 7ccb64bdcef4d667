import { dialog } from '#core/pages/dialogs';

/** Chooses parts from the stock of this or another branch. */
export const stockChooser = dialog(() => import('./stock-chooser/stock-chooser.dialog'));
/** Shows parts that a branch has to add to its list before it can receive them. */
export const missingParts = dialog(() => import('./missing-parts/missing-parts.dialog'));
