import { ReportedError } from '#core/backend/busy';
import { sendUtcDate } from '#core/words/dates';
import { changedMembers } from '#core/typed/changed-members';
import type { GarageUser } from '#core/session/records';
import type { AppointmentChange, AppointmentRequest } from '#backend/appointments';
import type { CustomerService } from '#backend/customer.service';
import type { GarageTag } from '#backend/lists';
import type { ServicePackage } from '#backend/packages';
import { type ChosenTime, newTime, type scheduledAt } from '#rules/appointments/slots';
import type { CodeReference } from '#blocks/codes/applied-code';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { newRegistration, type GarageContext, type Registration } from '#rules/registration/registration';
import type { Search } from '#blocks/registration/registration-search.component';
import { withoutSpaces } from '#rules/vehicles/vehicle-rules';

/** A booking with customer, vehicle, items and time. Contains only plain data, so that it can be kept across reloads. */
export interface Booking extends Registration {
  services: readonly ServiceLineItem[];
  parts: readonly PartLineItem[];
  packages: readonly ServicePackage[];
  time: ChosenTime;
  tags: readonly GarageTag[];
  assignee?: GarageUser;
  comment: string;
  pickup: boolean;
  /** The time in UTC of a booking that was sent without getting a response. It may be stored nevertheless. */
  sentFor?: string;
  /** The request that was sent then. */
  sent?: AppointmentRequest;
  /** The user has entered or chosen something. */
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

/** Keeps what was agreed on the phone when the vehicle changes, except for services and packages, which depend on the vehicle. */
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
/** The length to which longer texts are cut. */
const CUT_PLATE_LENGTH = 14;

/** Removes dashes, because customers read them out, but plates are stored without them. */
export const plateOf = (typed: string) => withoutSpaces(typed).replace(/\p{Dash_Punctuation}/gu, '');

/** The search text as the plate of a new vehicle. A text that is longer than a plate is cut, and isn't searched for. */
export function searchedPlate(typed: string): { plate: string; isSearched: boolean } {
  const text = plateOf(typed);
  return text.length > MAX_PLATE_LENGTH ? { plate: text.slice(0, CUT_PLATE_LENGTH), isSearched: false } : { plate: text, isSearched: true };
}

export const searchedRegistration = ({ by, text }: Search, place: GarageContext): Registration =>
  newRegistration(by === 'reg_number' ? { plate: searchedPlate(text).plate } : { name: text }, place);

/** Updates the new customer's name and plate when the user corrects the search text, except for what the user has edited in the form. */
export function followSearch({ customer, vehicle }: Registration, previous: Search, query: Search, place: GarageContext) {
  // when the user switches from plates to names, the plate is complete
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

export function appointmentRequest(
  booking: Booking,
  moment: Moment,
  code: CodeReference | undefined,
  garage_id: number,
): AppointmentRequest {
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

/**
 * Stores the appointment only once, even if a response was lost and the user has left the page since. Changes made in the meantime are
 * stored, too.
 */
export async function saveAppointment({ backend, request, zone, booking: { sentFor, sent }, keep }: Saving): Promise<void> {
  const { garage_id, customer_id, vehicle_id } = request;
  if (sentFor) {
    const { appointments } = await backend.getAppointments(garage_id, 0, { customer_id, vehicle_id, statuses: ['SCHEDULED'] });
    const existing = appointments.find(({ scheduled_date }) => scheduled_date === sentFor);
    if (existing) {
      const removed = { other_service_ids: [], assign_to: null, comment: '' };
      const changed = changedMembers<AppointmentChange>({ ...removed, ...request }, { ...removed, ...sent });
      if (Object.keys(changed).length) await backend.updateAppointment(changed, existing.appointment_id, true);
      return;
    }
  }
  keep({ sentFor: sendUtcDate(request.scheduled_date, zone) ?? undefined, sent: request });
  try {
    await backend.createAppointment(request, true);
  } catch (error) {
    // the backend refused the request, so an existing appointment at that time isn't this one
    if (error instanceof ReportedError && error.isRefusal) keep({ sentFor: undefined, sent: undefined });
    throw error;
  }
}
