import type { ActivityLog, PartAssignment, ServiceAssignment, TechnicianAssignment } from '#backend/technicians';
import type { WorkStatus } from '#backend/value-types';

/** What a technician can work on: general work without an order, a whole order, or a service of it. A part can be marked as used. */
export type WorkChoice =
  | { selectedType: 'GENERAL' }
  | { selectedType: 'ORDER'; order: TechnicianAssignment; orderType?: 'UNASSIGNED' }
  | { selectedType: 'SERVICE'; order: TechnicianAssignment; service: ServiceAssignment }
  | { selectedType: 'PART'; order: TechnicianAssignment; part: PartAssignment };

const key = (type: string, order_id?: number, item_id?: number | null) => [type, order_id, item_id].join();

/** Identifies the work. `keyOfLog` returns the same key for a log entry of that work. */
export function keyOf(choice: WorkChoice): string {
  switch (choice.selectedType) {
    case 'GENERAL':
      return key('GENERAL');
    case 'ORDER':
      return key('ORDER', choice.order.order_id);
    case 'SERVICE':
      return key('SERVICE', choice.order.order_id, choice.service.service_id);
    case 'PART': {
      // an order may have several lines with the same part
      const index = choice.order.part_assignment_dtos?.indexOf(choice.part);
      return `${key('PART', choice.order.order_id, choice.part.part_id)},${index}`;
    }
  }
}
export const keyOfLog = ({ type, order_id, service_id }: ActivityLog) => key(type, order_id, service_id);

/** The work of one technician on an order. */
export interface OwnWork {
  order: TechnicianAssignment;
  modified_service: ServiceAssignment[];
  modified_part: PartAssignment[];
}

/**
 * Returns each service once, even if the order has two lines with it, because technicians are assigned to a service and log their work on
 * it.
 */
const distinctServices = (services: readonly ServiceAssignment[]) =>
  services.filter((service) => {
    const lines = services.filter(({ service_id }) => service_id === service.service_id);
    return service === (lines.find(({ status }) => status !== 'COMPLETED') ?? lines[0]);
  });

/** The technician's work, or only what has one of these statuses. Orders without any are left out. */
export function ownWork(orders: TechnicianAssignment[], user_id: number, statuses?: readonly WorkStatus[]): OwnWork[] {
  const isOwn = ({ assigned_to }: ServiceAssignment | PartAssignment) =>
    !!assigned_to?.some((assignedTo) => Number(assignedTo) === Number(user_id));
  const isListed = (service: ServiceAssignment) => !statuses || !service.status || statuses.includes(service.status);
  // a part is either used or not, so the lines that aren't used yet belong to work in progress, too
  const isPartListed = (part: PartAssignment) =>
    !statuses || !part.status || (part.status === 'COMPLETED') === statuses.includes('COMPLETED');
  return orders
    .map((order) => ({
      order,
      modified_service: distinctServices((order.service_assignment_dtos ?? []).filter(isOwn)).filter(isListed),
      modified_part: (order.part_assignment_dtos ?? []).filter(isOwn).filter(isPartListed),
    }))
    .filter(({ modified_service, modified_part }) => modified_service.length || modified_part.length);
}

/** Everything on an order that the technician can choose: the order itself, if it has a number, and each service and part. */
export const choicesOf = ({ order, modified_service, modified_part }: OwnWork): WorkChoice[] => [
  ...(order.external_order_id ? [{ selectedType: 'ORDER', order } as const] : []),
  ...modified_service.map((service) => ({ selectedType: 'SERVICE', order, service }) as const),
  ...modified_part.map((part) => ({ selectedType: 'PART', order, part }) as const),
];
