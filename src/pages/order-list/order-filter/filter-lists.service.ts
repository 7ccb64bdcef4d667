import { inject, Injectable } from '@angular/core';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { StartBackendService } from '#backend/start.service';
import { VendorService } from '#backend/vendors';
import type { AppointmentStatus, ExpenseStatus, OrderStatus } from '#backend/value-types';
import type { OrderFilterData } from '#blocks/orders/order-filter';
import { statusLabel } from '#rules/orders/status';

interface Option {
  value: unknown;
  label: string;
}
/** A member of the filter whose value is chosen from a list. */
export interface ListedChoice {
  member: keyof OrderFilterData;
  label: string;
  many?: boolean;
  /** Every row has one of these values, so choosing all of them filters nothing. */
  isOnEachRow?: boolean;
  options: () => Option[] | Promise<Option[]>;
}

const ORDER_STATUSES: OrderStatus[] = ['CREATED', 'IN_PROGRESS', 'COMPLETED', 'PAYMENT_DUE', 'PAYMENT_DONE', 'VEHICLE_READY'];
const APPOINTMENT_STATUSES: Record<AppointmentStatus, string> = {
  SCHEDULED: text('Requested'),
  CONVERTED: text('Converted'),
  POSTPONED: text('Postponed'),
  CONFIRMED: text('Confirmed'),
  CANCELLED: text('Cancelled'),
};
const EXPENSE_STATUSES: Record<ExpenseStatus, string> = { PAID: text('Paid'), CREDIT: text('On credit') };

const fromLabels = (labels: Record<string, string>) => Object.entries(labels).map(([value, label]) => ({ value, label: t(label) }));

/** The values that a filter offers. */
@Injectable({ providedIn: 'root' })
export class FilterListsService {
  private readonly backend = inject(StartBackendService);
  private readonly vendors = inject(VendorService);

  readonly lists = {
    appointmentStatus: {
      member: 'appointmentStatus',
      label: text('Appointment status'),
      options: () => fromLabels(APPOINTMENT_STATUSES),
    },
    user: {
      member: 'selectedUserId',
      label: text('Assigned to'),
      options: async () => {
        const active = (await this.backend.getAllGarageUsers()).filter(({ is_active }) => is_active);
        return active.map(({ user_id, display_name = '' }) => ({ value: user_id, label: display_name }));
      },
    },
    orderStatus: {
      member: 'status',
      label: text('Order status'),
      many: true,
      options: () => ORDER_STATUSES.map((value) => ({ value, label: t(statusLabel(value)) })),
    },
    tags: {
      member: 'tags',
      label: text('Tags'),
      many: true,
      options: async () => (await this.backend.getGarageTags()).map(({ tag_id, tag_name }) => ({ value: tag_id, label: tag_name })),
    },
    ratings: {
      member: 'ratings',
      label: text('Ratings'),
      many: true,
      isOnEachRow: true,
      options: () => [1, 2, 3, 4, 5].map((stars) => ({ value: stars, label: String(stars) })),
    },
    vendors: {
      member: 'vendorIds',
      label: text('Vendors'),
      many: true,
      options: async () => {
        const vendors = await this.vendors.getAllGaragePartVendors();
        return vendors.map(({ garage_vendor_id, vendor_name }) => ({ value: garage_vendor_id, label: vendor_name }));
      },
    },
    expenseStatus: {
      member: 'selectedExpenseStatus',
      label: text('Expense status'),
      options: () => fromLabels(EXPENSE_STATUSES),
    },
  } satisfies Record<string, ListedChoice>;
}
export type ListName = keyof FilterListsService['lists'];
