import type { ActivityLog, PartAssignment, ServiceAssignment, TechnicianAssignment } from '#backend/technicians';

/** What a technician turns to: a job, a part to use up, or work on no order. */
export type WorkChoice =
  | { selectedType: 'GENERAL' }
  | { selectedType: 'ORDER'; order: TechnicianAssignment; orderType?: 'UNASSIGNED' }
  | { selectedType: 'SERVICE'; order: TechnicianAssignment; service: ServiceAssignment }
  | { selectedType: 'PART'; order: TechnicianAssignment; part: PartAssignment };

const key = (type: string, order_id?: number, item_id?: number | null) => [type, order_id, item_id].join();

/** Equal for equal work, whether it is chosen or runs. */
export function keyOf(choice: WorkChoice): string {
  switch (choice.selectedType) {
    case 'GENERAL':
      return key('GENERAL');
    case 'ORDER':
      return key('ORDER', choice.order.order_id);
    case 'SERVICE':
      return key('SERVICE', choice.order.order_id, choice.service.service_id);
    case 'PART': {
      // the same part may stand on several lines
      const place = choice.order.part_assignment_dtos?.indexOf(choice.part);
      return `${key('PART', choice.order.order_id, choice.part.part_id)},${place}`;
    }
  }
}
export const keyOfLog = ({ type, order_id, service_id }: ActivityLog) => key(type, order_id, service_id);

/** What one technician has to do on an order. */
export interface OwnWork {
  order: TechnicianAssignment;
  modified_service: ServiceAssignment[];
  modified_part: PartAssignment[];
}

/** Each service once, even if it has two lines: technicians are assigned to the service, and log their work on it. */
const eachService = (services: readonly ServiceAssignment[]) =>
  services.filter((service) => {
    const lines = services.filter(({ service_id }) => service_id === service.service_id);
    return service === (lines.find(({ status }) => status !== 'COMPLETED') ?? lines[0]);
  });

/** Orders without anything for the technician fall out. */
export function ownWork(orders: TechnicianAssignment[], user_id: number): OwnWork[] {
  const isOwn = ({ assigned_to }: ServiceAssignment | PartAssignment) =>
    !!assigned_to?.some((assignedTo) => Number(assignedTo) === Number(user_id));
  return orders
    .map((order) => ({
      order,
      modified_service: eachService((order.service_assignment_dtos ?? []).filter(isOwn)),
      modified_part: (order.part_assignment_dtos ?? []).filter(isOwn),
    }))
    .filter(({ modified_service, modified_part }) => modified_service.length || modified_part.length);
}

/** All that can be turned to on an order: the whole of it, unless it has no number, and each thing to do. */
export const choicesOf = ({ order, modified_service, modified_part }: OwnWork): WorkChoice[] => [
  ...(order.external_order_id ? [{ selectedType: 'ORDER', order } as const] : []),
  ...modified_service.map((service) => ({ selectedType: 'SERVICE', order, service }) as const),
  ...modified_part.map((part) => ({ selectedType: 'PART', order, part }) as const),
];
