import { inject } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { AmcService, type CustomerAmcPackage } from '#backend/contracts';
import type { OrderForm } from './order-form';

/**
 * Reads the contract that the order is under, else the one that its vehicle has today. It fails when the order takes a discount of a
 * contract that can't be read. Must be called where the page is built.
 */
export function contractLookup(form: OrderForm): () => Promise<void> {
  const { customer, vehicle } = form;
  const { contract } = form.cart;
  const contracts = inject(AmcService);
  return async () => {
    const { order } = form;
    const ownId = order?.customer_amc_package_id;
    if (ownId) return contract.hold(await contracts.getCustomerAmcPackageDataFromCustomerPackageId(ownId), order);
    const vehicleId = vehicle()?.user_car_id;
    if (!vehicleId || order?.order_type === 'COUNTER_SALE') return;
    const current = await contracts.getCustomerAmcPackage(customer!.user_id, vehicleId, true);
    if (current) return contract.hold(current.customer_package_id ? (current as CustomerAmcPackage) : undefined, order);
    if (contract.applied()) throw new ReportedError();
  };
}
