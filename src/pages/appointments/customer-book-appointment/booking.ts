import { ReportedError } from '#core/backend/busy';
import { sendUtcDate } from '#core/words/dates';
import { changedMembers } from '#core/typed/changed-members';
import type { GarageUser } from '#core/session/records';
import type { AppointmentChange, AppointmentRequest } from '#backend/appointments';
import type { CustomerService } from '#backend/customer.service';
import type { GarageTag } from '#backend/lists';
import type { ServicePackage } from '#backend/packages';
import { type ChosenTime, newTime, type scheduledAt } from '#rules/appointments/slots';
import type { CodeMark } from '#blocks/codes/applied-code';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { newRegistration, type Place, type Registration } from '#rules/registration/registration';
import type { Search } from '#blocks/registration/registration-search.component';
import { withoutBlank } from '#rules/vehicles/vehicle-rules';

/** Who comes with which vehicle, for what and when. Plain data: it outlives a reload. */
export interface Booking extends Registration {
  services: readonly ServiceLineItem[];
  parts: readonly PartLineItem[];
  packages: readonly ServicePackage[];
  time: ChosenTime;
  tags: readonly GarageTag[];
  assignee?: GarageUser;
  comment: string;
  pickup: boolean;
  /** The time, in UTC, for which the booking was sent without an answer: it may be stored nevertheless. */
  sentFor?: string;
  /** What was sent then. */
  sent?: AppointmentRequest;
  /** Holds something typed or chosen. */
  touched?: boolean;
}

export const newBooking = (registration: Registration): Booking => ({
  ...registration,
  services: [],
  parts: [],
  packages: [],
  tags: [],
  time: newTime(),
  comment: '',
  pickup: false,
});

/** Other services and packages fit another vehicle. What else was agreed on the phone stays. */
export const bookingFor = (registration: Registration, { parts, tags, time, assignee, comment, pickup }: Booking): Booking => ({
  ...newBooking(registration),
  parts,
  tags,
  time,
  assignee,
  comment,
  pickup,
});

const MAX_PLATE_LENGTH = 15;

/** Callers read plates out with dashes, which aren't stored. */
export const plateOf = (typed: string) => withoutBlank(typed).replace(/\p{Dash_Punctuation}/gu, '');

/** What was typed into the search is the plate of a new vehicle. Longer than a plate, it isn't looked for. */
export function searchedPlate(typed: string): { plate: string; isSearched: boolean } {
  const text = plateOf(typed);
  return text.length > MAX_PLATE_LENGTH
    ? { plate: text.slice(0, MAX_PLATE_LENGTH - 1), isSearched: false }
    : { plate: text, isSearched: true };
}

export const searchedRegistration = ({ by, text }: Search, place: Place): Registration =>
  newRegistration(by === 'reg_number' ? { plate: searchedPlate(text).plate } : { name: text }, place);

/** A new customer's name and plate follow the search as it is corrected, but for what was typed by hand. */
export function searchedAnew({ customer, vehicle }: Registration, previous: Search, query: Search, place: Place) {
  // whoever changes from plates to names has typed the plate already
  if (previous.by !== query.by) return {};
  const before = searchedRegistration(previous, place);
  const now = searchedRegistration(query, place);
  const { reg_number, vin_number } = now.vehicle;
  return {
    customer: { ...now.customer, ...changedMembers(customer, before.customer) },
    vehicle: { ...vehicle, ...(query.by === 'reg_number' && { reg_number, vin_number }) },
  };
}

export type Moment = NonNullable<ReturnType<typeof scheduledAt>>;

export function appointmentRequest(booking: Booking, moment: Moment, code: CodeMark | undefined, garage_id: number): AppointmentRequest {
  const { storedCustomer, storedVehicle, services, parts, packages, tags, assignee, comment, pickup } = booking;
  return {
    garage_id,
    customer_id: storedCustomer!.user_id,
    vehicle_id: storedVehicle!.user_car_id,
    ...moment,
    package_ids: packages.map(({ service_package_id }) => service_package_id),
    ...(services.length && { other_service_ids: services.map(({ service }) => service.service_id) }),
    other_parts_json: parts.map(({ part }) => ({ id: part.part_id, quantity: 1 })),
    tag_ids: tags.map(({ tag_id }) => tag_id!),
    pick_up_and_drop_provided: pickup,
    ...(assignee && { assign_to: assignee.user_id, assign_to_name: assignee.display_name }),
    ...(comment.trim() && { comment }),
    ...(code?.discount_code_id && { discount_code_id: code.discount_code_id, discount_code: code.discount_code! }),
  };
}

interface Saving {
  backend: Pick<CustomerService, 'getAppointments' | 'createAppointment' | 'updateAppointment'>;
  request: AppointmentRequest;
  zone: string | undefined;
  booking: Pick<Booking, 'sentFor' | 'sent'>;
  keep: (changes: Pick<Booking, 'sentFor' | 'sent'>) => void;
}

/** Stores the appointment once, also when an answer got lost and the page was left since. What was changed meanwhile is stored with it. */
export async function saveAppointment({ backend, request, zone, booking: { sentFor, sent }, keep }: Saving): Promise<void> {
  const { garage_id, customer_id, vehicle_id } = request;
  if (sentFor) {
    const { appointments } = await backend.getAppointments(garage_id, 0, { customer_id, vehicle_id, statuses: ['SCHEDULED'] });
    const ours = appointments.find(({ scheduled_date }) => scheduled_date === sentFor);
    if (ours) {
      const removed = { other_service_ids: [], assign_to: null, comment: '' };
      const changed = changedMembers<AppointmentChange>({ ...removed, ...request }, { ...removed, ...sent });
      if (Object.keys(changed).length) await backend.updateAppointment(changed, ours.appointment_id, true);
      return;
    }
  }
  keep({ sentFor: sendUtcDate(request.scheduled_date, zone) ?? undefined, sent: request });
  try {
    await backend.createAppointment(request, true);
  } catch (error) {
    // the backend said no: whatever the vehicle has at that time was there before
    if (error instanceof ReportedError && error.isRefusal) keep({ sentFor: undefined, sent: undefined });
    throw error;
  }
}
