import { monthsBetween, monthsLater, toLocalTimeInStandardFormat } from '#core/words/dates';
import { text } from '#core/words/text';
import type { AmcPackage, AmcService, CustomerAmcPackage } from '#backend/contracts';
import type { CustomerService } from '#backend/customer.service';
import type { Order, OrderRequest } from '#backend/orders';
import type { GarageInventoryService } from '#backend/garage-inventory.service';
import { toNumber } from '#rules/money/rounding';
import { contractTotal, isOtherThan, termsOf, type ContractForm } from './contract-form';

/** A contract that its customer agreed to: sold as it is, however many attempts it takes. */
export interface ContractSale {
  form: ContractForm;
  /** By the garage's clock. */
  date: string;
  /** The mark of the order. */
  uuid: string;
  /** What was stored to stand for the contract on orders: a package's service, or one of its own. */
  backing?: { service_id: number; amc_package_id?: number };
  /** The customer's contract, once that is stored. */
  contractId?: number;
  /** The stored contract tells how it is to be billed: the sale can be finished at another time. */
  isKept?: boolean;
}

/** The sale of a stored contract that stopped before its order. */
export function unfinishedSale(contract: CustomerAmcPackage, zone: string | undefined): ContractSale {
  const { amc_package_id, awaited_order, customer_package_id, expiry_date, purchase_date, service_id, ...terms } = contract;
  const { price, tax_category: tax, uuid } = awaited_order!;
  const months = monthsBetween(purchase_date, expiry_date, zone);
  return {
    form: { ...terms, name: terms.amc_package_name, description: terms.description ?? '', price, tax, months, isPackage: false },
    date: toLocalTimeInStandardFormat(purchase_date, zone)!,
    uuid,
    backing: { service_id, amc_package_id },
    contractId: customer_package_id,
    isKept: true,
  };
}

/** Who it is for, and where. */
export interface ContractPlace {
  garage: { garage_id: number; is_tax_applicable?: boolean };
  customer_id: number;
  user_car_id: number;
  /** The package that the contract was started from. */
  from?: AmcPackage;
}

export interface Selling {
  backend: {
    contracts: Pick<AmcService, 'createAmcPackage' | 'attachCustomerAmcPackage'>;
    catalogue: Pick<GarageInventoryService, 'createGarageService'>;
    orders: Pick<CustomerService, 'createOrder'>;
  };
  place: ContractPlace;
  sale: () => ContractSale;
  /** Takes over each step as soon as it is done, so that another try goes on behind it. */
  keep: (step: Pick<ContractSale, 'backing' | 'contractId' | 'isKept'>) => void;
  tell: (message: string) => void;
}

/**
 * What stands for the contract, its customer's contract, and the order by which it is paid. A step whose answer got lost is sent again
 * with the same content, by which the backend knows it.
 */
export async function sellContract(selling: Selling): Promise<Order> {
  const { backend, place, sale, keep, tell } = selling;
  const { date, form, uuid } = sale();
  const backing = sale().backing ?? (await findBacking(selling));

  if (!sale().contractId) {
    const { garage, customer_id, user_car_id: vehicle_id } = place;
    const attached = await backend.contracts.attachCustomerAmcPackage({
      ...termsOf(form),
      ...backing,
      garage_id: garage.garage_id,
      customer_id,
      vehicle_id,
      amc_package_name: form.name.trim(),
      purchase_date: date,
      expiry_date: monthsLater(date, form.months!),
      awaited_order: { uuid, price: toNumber(form.price), tax_category: form.tax },
    });
    keep({ contractId: attached.customer_package_id, isKept: !!attached.awaited_order });
    tell(text('Maintenance contract attached successfully'));
  }
  return backend.orders.createOrder({ ...saleOrder(sale(), place, backing.service_id), uuid }, false);
}

async function findBacking({ backend, place, sale, keep, tell }: Selling): Promise<NonNullable<ContractSale['backing']>> {
  const { form } = sale();
  const { from, garage } = place;
  const { garage_id, is_tax_applicable } = garage;
  const name = form.name.trim();
  if (form.isPackage && (!from || isOtherThan(form, from, !!is_tax_applicable))) {
    const { id, service } = await backend.contracts.createAmcPackage({
      ...termsOf(form),
      garage_id,
      name,
      amc_package_type: 'AMC',
      applicable_to: 'VEHICLE',
      validity_in_months: form.months!,
      tax_category: form.tax,
    });
    const backing = { service_id: service!.service_id, amc_package_id: id };
    keep({ backing });
    tell(text('Maintenance contract created successfully'));
    return backing;
  }
  if (from) return { service_id: from.service!.service_id, amc_package_id: from.id };
  const plain = { garage_id, service_name: name, price: toNumber(form.price), active: true, is_generic: true, vehicles: [] };
  const { service_id } = await backend.catalogue.createGarageService(plain);
  keep({ backing: { service_id } });
  return { service_id };
}

/** The contract as the one line of an order. Its customer sees it before anything is stored, and so without the ids. */
export function saleOrder({ form, date, contractId }: ContractSale, place: ContractPlace, service_id?: number): OrderRequest {
  const { garage, customer_id, user_car_id } = place;
  const [price, total] = [toNumber(form.price), contractTotal(form)];
  const line = { service_name: form.name.trim(), quantity: 1, unit_price: price, price, tax_category: form.tax, tax_inclusive: false };
  return {
    garage_id: garage.garage_id,
    customer_id,
    user_car_id,
    customer_amc_package_id: contractId,
    services_break_up: [{ ...line, service_id: service_id! }],
    parts_break_up: [],
    order_type: 'AMC',
    amc_invoice: true,
    order_fulfilment_date: date,
    estimated_delivery_time: date,
    total_invoice_amount: total,
    labour_estimate: total,
  };
}
