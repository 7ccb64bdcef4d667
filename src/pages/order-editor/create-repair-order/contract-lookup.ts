import { inject } from '@angular/core';
import { AmcService, type CustomerAmcPackage } from '../../../backend/contracts';
import type { OrderForm } from './order-form';

/** Finds the contract that the order is under, else the one that its vehicle has today. Must be called where the page is built. */
export function contractLookup(form: OrderForm): () => Promise<void> {
  const { customer, isNew, order, vehicle } = form;
  const { contract } = form.cart;
  const contracts = inject(AmcService);
  const ownId = order?.customer_amc_package_id;
  return async () => {
    if (ownId) return contract.hold(await contracts.getCustomerAmcPackageDataFromCustomerPackageId(ownId), order);
    const vehicleId = vehicle()?.user_car_id;
    if (!vehicleId || order?.order_type === 'COUNTER_SALE') return;
    const current = await contracts.getCustomerAmcPackage(customer!.user_id, vehicleId, true);
    // without an answer, what the draft knows of the contract stays
    if (!current) return;
    contract.hold(current.customer_package_id ? (current as CustomerAmcPackage) : undefined, order);
    // the contract's items come at the prices for everybody
    if (isNew && contract.offer()) form.pricedFor = undefined;
  };
}
