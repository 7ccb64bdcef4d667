import { expect, it } from 'vitest';
import type { OrderStatus } from '#backend/value-types';
import { type SortField, sortFields } from './sort-fields';

it.each<[OrderStatus | OrderStatus[], SortField[]]>([
  ['CANCELLED', ['orderId']],
  ['IN_PROGRESS', ['orderId', 'estimatedDeliveryTime']],
  ['PAYMENT_DUE', ['orderId', 'orderFulfilmentDateTime', 'invoiceId']],
  [
    ['CREATED', 'COMPLETED'],
    ['orderId', 'estimatedDeliveryTime', 'orderFulfilmentDateTime', 'completionDate', 'invoiceId'],
  ],
])('orders with the status %j can be sorted by %j', (status, fields) => expect(sortFields(status)).toEqual(fields));
