import { dialog } from '#core/pages/dialogs';

export const bookingSlots = dialog(() => import('./booking-slot/booking-slot.dialog'));

export const workingDaysEditor = dialog(() => import('./booking-slot-management/booking-slot-management.dialog'), { cssClass: 'vm-small' });
export const slotEditor = dialog(() => import('./create-booking-time/create-booking-time.dialog'), { cssClass: 'vm-small' });
