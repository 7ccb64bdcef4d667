import { text } from '#core/words/text';
import type { BookedItems } from '#backend/appointments';
import type { Order } from '#backend/orders';

interface Row {
  name: string;
  quantity: number;
}
interface Group {
  /** The name of a package, or a text to translate. */
  heading: string;
  isPackage?: boolean;
  rows: Row[];
}

const filled = (groups: Group[]) => groups.filter(({ isPackage, rows }) => isPackage || rows.length);

const linesOf = ({ services_break_up, parts_break_up }: Pick<Order, 'services_break_up' | 'parts_break_up'>): Group[] => [
  { heading: text('Service'), rows: services_break_up.map(({ service_name: name, quantity }) => ({ name, quantity })) },
  { heading: text('Part'), rows: parts_break_up.map(({ part_name: name, quantity }) => ({ name, quantity })) },
];

export const orderedItems = (order: Order | undefined): Group[] => (order ? filled(linesOf(order)) : []);

/** The services and parts of an appointment. Empty once it is converted, because then the order contains them. */
export function bookedItems(appointment: BookedItems = {}): Group[] {
  const { appointment_id, appointment_status, extra_services, other_parts, other_parts_json } = appointment;
  if (!appointment_id || !appointment_status || appointment_status === 'CONVERTED') return [];
  const packages = (appointment.package ?? []).flatMap(({ service_package_name, services_json, parts_json }, index) => [
    { heading: `${index + 1}. ${service_package_name}`, isPackage: true, rows: [] },
    ...linesOf({ services_break_up: services_json ?? [], parts_break_up: parts_json ?? [] }),
  ]);
  const services = (extra_services ?? []).map(({ service_display_name: name }) => ({ name, quantity: 1 }));
  const parts = (other_parts ?? []).map(({ part_id, part_display_name: name }) => ({
    name,
    quantity: other_parts_json?.find(({ id }) => id === part_id)?.quantity ?? 1,
  }));
  return filled([...packages, { heading: text('Other service'), rows: services }, { heading: text('Other part'), rows: parts }]);
}
