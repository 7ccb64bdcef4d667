import { text } from '#core/words/text';
import type { OrderStatus } from '#backend/value-types';

/** The unfinished orders, by status. */
export const TILES: { status: OrderStatus; icon: string; label: string; hint: string }[] = [
  { status: 'CREATED', icon: 'order', label: text('Open'), hint: text('Work to be started') },
  { status: 'IN_PROGRESS', icon: 'work', label: text('Work in progress'), hint: text('Repair work is going on') },
  { status: 'VEHICLE_READY', icon: 'vehicle', label: text('Vehicle ready'), hint: text('Ready for delivery') },
  { status: 'PAYMENT_DUE', icon: 'due', label: text('Payment due'), hint: '' },
];
