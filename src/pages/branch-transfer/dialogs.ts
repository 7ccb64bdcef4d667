import { dialog } from '#core/pages/dialogs';

/** Parts of one branch's stock, its own or another's. */
export const stockChooser = dialog(() => import('./stock-chooser/stock-chooser.dialog'));
/** Parts that a branch must have in its list before they can come. */
export const missingParts = dialog(() => import('./missing-parts/missing-parts.dialog'));
