import { inject } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { AmcService, type CustomerAmcPackage } from '#backend/contracts';
import type { OrderForm } from './order-form';

/**
 * Returns a function that loads the contract of the order or, without one, the current contract of the vehicle. The function fails if the
 * order uses the discount of a contract that can't be loaded. `contractLoader` itself must be called in an injection context.
 */
export function contractLoader(form: OrderForm): () => Promise<void> {
  const { customer, vehicle } = form;
  const { contract } = form.cart;
  const contracts = inject(AmcService);
  return async () => {
    const { order } = form;
    const ownId = order?.customer_amc_package_id;
    if (ownId) return contract.setCurrent(await contracts.getCustomerAmcPackageDataFromCustomerPackageId(ownId), order);
    const vehicleId = vehicle()?.user_car_id;
    if (!vehicleId || order?.order_type === 'COUNTER_SALE') return;
    const current = await contracts.getCustomerAmcPackage(customer!.user_id, vehicleId, true);
    if (current) return contract.setCurrent(current.customer_package_id ? (current as CustomerAmcPackage) : undefined, order);
    if (contract.applied()) throw new ReportedError();
  };
}
