import type { UtilService } from '#core/messages/util';
import type { Garage } from '#core/session/records';

/**
 * Tells the user if a garage that charges tax has saved an item without a tax category. Otherwise they would only notice it in an order.
 */
export function tellUntaxed(util: UtilService, { is_tax_applicable }: Garage, saved: { tax_category_id?: number }): void {
  if (is_tax_applicable && !saved.tax_category_id) void util.presentToast('Saved without a tax category. Please choose one.');
}
