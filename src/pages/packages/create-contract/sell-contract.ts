import { monthsBetween, monthsLater, toLocalTimeInStandardFormat } from '#core/words/dates';
import { text } from '#core/words/text';
import type { AmcPackage, AmcService, CustomerAmcPackage } from '#backend/contracts';
import type { CustomerService } from '#backend/customer.service';
import type { Order, OrderRequest } from '#backend/orders';
import type { GarageInventoryService } from '#backend/garage-inventory.service';
import { toNumber } from '#rules/money/rounding';
import { contractTotal, differsFrom, termsOf, type ContractForm } from './contract-form';

/** A contract that the customer has agreed to. It is sold unchanged, even if that takes several attempts. */
export interface ContractSale {
  form: ContractForm;
  /** The garage's local time. */
  date: string;
  /** The idempotency key of the order. */
  uuid: string;
  /** The service that represents the contract on orders. It belongs to a package or was created for this contract. */
  backing?: { service_id: number; amc_package_id?: number };
  /** The id of the customer's contract, once it is stored. */
  contractId?: number;
  /** The stored contract contains what is needed to bill it, so the sale can be finished later. */
  isKept?: boolean;
}

/** Restores the sale of a stored contract whose order is missing. */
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

/** The garage, customer and vehicle of a contract. */
export interface ContractContext {
  garage: { garage_id: number; is_tax_applicable?: boolean };
  customer_id: number;
  user_car_id: number;
  /** The package that the contract is based on. */
  basePackage?: AmcPackage;
}

export interface Selling {
  backend: {
    contracts: Pick<AmcService, 'createAmcPackage' | 'attachCustomerAmcPackage'>;
    catalogue: Pick<GarageInventoryService, 'createGarageService'>;
    orders: Pick<CustomerService, 'createOrder'>;
  };
  context: ContractContext;
  sale: () => ContractSale;
  /** Called after each step, so that another attempt continues from there. */
  keep: (step: Pick<ContractSale, 'backing' | 'contractId' | 'isKept'>) => void;
  tell: (message: string) => void;
}

/**
 * Stores the service that represents the contract, the customer's contract, and the order to pay for it. If the response to a step was
 * lost, the next attempt sends the same content, so that the backend recognises the repetition.
 */
export async function sellContract(selling: Selling): Promise<Order> {
  const { backend, context, sale, keep, tell } = selling;
  const { date, form, uuid } = sale();
  const backing = sale().backing ?? (await findBacking(selling));

  if (!sale().contractId) {
    const { garage, customer_id, user_car_id: vehicle_id } = context;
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
  return backend.orders.createOrder({ ...saleOrder(sale(), context, backing.service_id), uuid }, false);
}

async function findBacking({ backend, context, sale, keep, tell }: Selling): Promise<NonNullable<ContractSale['backing']>> {
  const { form } = sale();
  const { basePackage, garage } = context;
  const { garage_id, is_tax_applicable } = garage;
  const name = form.name.trim();
  if (form.isPackage && (!basePackage || differsFrom(form, basePackage, !!is_tax_applicable))) {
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
  if (basePackage) return { service_id: basePackage.service!.service_id, amc_package_id: basePackage.id };
  const plain = { garage_id, service_name: name, price: toNumber(form.price), active: true, is_generic: true, vehicles: [] };
  const { service_id } = await backend.catalogue.createGarageService(plain);
  keep({ backing: { service_id } });
  return { service_id };
}

/** The order with the contract as its only line. The customer sees it before anything is stored, so it may lack the ids. */
export function saleOrder({ form, date, contractId }: ContractSale, context: ContractContext, service_id?: number): OrderRequest {
  const { garage, customer_id, user_car_id } = context;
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
