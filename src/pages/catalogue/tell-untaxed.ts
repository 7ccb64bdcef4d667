import type { UtilService } from '#core/messages/util';
import type { Garage } from '#core/session/records';

/** A garage that charges tax needs the category of whatever it sells: an order asks for it again. */
export function tellUntaxed(util: UtilService, { is_tax_applicable }: Garage, saved: { tax_category_id?: number }): void {
  if (is_tax_applicable && !saved.tax_category_id) void util.presentToast('Saved without a tax category. Please choose one.');
}
