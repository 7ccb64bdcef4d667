import { monthsBetween } from '#core/words/dates';
import { text } from '#core/words/text';
import { combinePercents } from '#rules/money/discount';
import { type LoweredItem, type Offer, percentBelow, percentOffAll, priceRights, refusedOffer } from '#rules/money/price-limits';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { taxRateOf, withTax } from '#rules/money/tax';
import { garageOf, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { ratesIncludeTax } from './garage-properties';
import { totals } from './money';
import { Part, Service } from './records/catalogue';
import type { Contract } from './records/contracts';
import type { Line, PartLine, ServiceLine } from './records/orders';

const OFFER_ERRORS = {
  NOT_ALLOWED: text("You can see prices and discounts, but can't change them"),
  TOO_LOW: text('This discount is higher than you are allowed to give'),
};

/** Why the user may not offer this price or discount. What colleagues have granted before remains valid. */
export function offerError({ user }: Call, offer: Offer, granted: Offer, listed: Amount = 0): keyof typeof OFFER_ERRORS | undefined {
  const rights = priceRights(user);
  const isGranted = (['price', 'discount'] as const).every((name) => toNumber(offer[name]) === toNumber(granted[name]));
  if (!rights.mayChangePrices && !isGranted) return 'NOT_ALLOWED';
  return refusedOffer(rights, offer, granted, listed) && 'TOO_LOW';
}

export function checkOffer(...offer: Parameters<typeof offerError>): void {
  const error = offerError(...offer);
  if (error) throw new Refusal(OFFER_ERRORS[error]);
}

/** Checks a discount that applies to all later sales, in percent. */
export const checkPercent = (call: Call, discount: Amount, granted: Amount) =>
  checkOffer(call, { price: 0, discount }, { price: 0, discount: granted });

interface Bundle {
  services_json?: ServiceLine[];
  parts_json?: PartLine[];
  mrp?: number;
}

/**
 * The entered price with its discount. Tax is only added where the garage's rates may include it, because otherwise it would hide a lower
 * price.
 */
function offerOf({ unit_price = 0, tax_inclusive, tax_category, discount = 0 }: Line, mayIncludeTax: boolean): Offer {
  return { price: round(tax_inclusive && mayIncludeTax ? withTax(unit_price, taxRateOf(tax_category)) : unit_price), discount };
}

/** How much less a package costs than its items, in percent. */
const percentOff = ({ mrp }: Bundle, items: readonly LoweredItem[]) => (mrp === undefined ? 0 : round(percentOffAll(mrp, items), 1));

/** Checks the user's limit for each line and for the package as a whole, where discounts on lines and on the total add up. */
export function checkPackage(call: Call, input: Bundle, stored: Bundle = {}): void {
  const ratesWithTax = ratesIncludeTax(call);
  const hasTaxIncluded = (lines: Line[] = []) => lines.some(({ tax_inclusive }) => tax_inclusive);
  const check = (line: Line, existing: Line | undefined, listed: Amount, mayIncludeTax: boolean): LoweredItem => {
    const offer = offerOf(line, mayIncludeTax);
    const granted = existing ? offerOf(existing, mayIncludeTax) : { price: listed };
    checkOffer(call, offer, granted, listed);
    const discount = toNumber(offer.discount) > toNumber(granted.discount) ? toNumber(offer.discount) : 0;
    return { total: totals([line]).total, lowered: combinePercents(percentBelow(offer.price, granted.price, listed), discount) };
  };
  const parts = (input.parts_json ?? []).map((line) => {
    const existing = stored.parts_json?.find(({ part_id }) => part_id === line.part_id);
    return check(line, existing, call.store.get(Part, line.part_id ?? 0)?.mrp, ratesWithTax.parts || hasTaxIncluded(stored.parts_json));
  });
  const services = (input.services_json ?? []).map((line) => {
    const existing = stored.services_json?.find(({ service_id }) => service_id === line.service_id);
    return check(
      line,
      existing,
      call.store.get(Service, line.service_id ?? 0)?.price,
      ratesWithTax.services || hasTaxIncluded(stored.services_json),
    );
  });
  const before = [...(stored.parts_json ?? []), ...(stored.services_json ?? [])].map((line) => ({
    total: totals([line]).total,
    lowered: 0,
  }));
  checkPercent(call, percentOff(input, [...parts, ...services]), percentOff(stored, before));
}

type Terms = Pick<Contract, 'discount_on_services' | 'discount_on_parts' | 'total_price' | 'services' | 'parts'>;

/** Users with a limit may only sell the garage's packages unchanged, or with fewer items. */
export function checkContractTerms(call: Call, input: Partial<Contract>, from?: Terms & { validity_in_months?: number }): void {
  if (priceRights(call.user).isUnlimited) return;
  const isWithin = (list: 'services' | 'parts') =>
    (input[list] ?? []).every((item) => {
      const existing = from?.[list]?.find(({ id }) => id === item.id);
      return existing && toNumber(item.quantity) <= toNumber(existing.quantity) && toNumber(item.discount) <= toNumber(existing.discount);
    });
  const months = () => monthsBetween(input.purchase_date!, input.expiry_date!, garageOf(call).time_zone);
  const isSame =
    from &&
    toNumber(input.discount_on_services) <= toNumber(from.discount_on_services) &&
    toNumber(input.discount_on_parts) <= toNumber(from.discount_on_parts) &&
    round(toNumber(input.total_price) - toNumber(from.total_price)) >= 0 &&
    months() <= toNumber(from.validity_in_months) &&
    isWithin('services') &&
    isWithin('parts');
  if (!isSame) throw new Refusal("You can't change prices freely. Please choose one of the packages.");
}
