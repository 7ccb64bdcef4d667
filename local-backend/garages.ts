import { checkFounder, Garage, hasRole, OWNER } from './engine/accounts';
import { acrossGroup, anyGarage, list, type Requests } from './engine/answers';
import { add, change, checkRequired, find, garageOf, type Call } from './engine/call';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { anything, listOf, read } from './engine/records';
import { utcNow } from './engine/times';
import { Answers, Property, setProperty, storedProperty, switchOn } from './garage-properties';
import { createDefaultLists, addCommonItems } from './new-garage';
import { checkRegistration } from './sign-in';

function createGarage(call: Call) {
  checkFounder(call.user);
  checkRegistration(call, call.user);
  const input = Garage.read(call.body);
  // a client that didn't receive the response repeats the request
  const existing = input.uuid && call.store.all(Garage, { uuid: input.uuid, created_by: call.user.user_id })[0];
  if (existing) return existing;
  checkRequired(Garage, input);
  const defaults = { inventory_enabled: true, part_issuance_enabled: false, active: true };
  const founder = { created_at: utcNow(), created_by: call.user.user_id, created_by_name: call.user.display_name };
  const created = call.store.add(Garage, { ...defaults, ...founder, ...input });
  const inNewGarage = { ...call, garage_ids: [created.garage_id], reach: [created.garage_id] };
  // a new garage is a group of its own
  const registered = change(inNewGarage, Garage, created, { garage_group_id: created.garage_id });
  createDefaultLists(inNewGarage, registered);
  addCommonItems(inNewGarage, registered);
  return registered;
}

/** The members that every employee may change. */
const OPEN_TO_ALL = ['geo_coordinates', 'language_code'];

function updateGarage(call: Call) {
  const stored = garageOf(call);
  const input = Garage.read(call.body);
  const changedMembers = Object.keys(input).filter((member) => input[member as keyof Garage] !== stored[member as keyof Garage]);
  if (!hasRole(call.user, OWNER) && changedMembers.some((member) => !OPEN_TO_ALL.includes(member))) throw new Refusal(ACCESS_DENIED);
  const startsIssuing = input.part_issuance_enabled && !stored.part_issuance_enabled;
  return change(call, Garage, stored, { ...input, ...(startsIssuing && { part_issuance_enabled_date: utcNow() }) });
}

function storeAnswers(call: Call): void {
  const { garage_id } = add(call, Answers, Answers.read(call.body));
  switchOn(call.store, garage_id!);
}

/** The branches of the group in the path. Refused if the user doesn't belong to the group. */
export function branches(call: Call): Garage[] {
  const found = call.store.all(Garage, { group_id: Number(call.params['group_id']) });
  if (!found.every(({ garage_id }) => call.reach.includes(garage_id))) throw new Refusal(ACCESS_DENIED);
  return found;
}
const otherBranches = (call: Call) => branches(call).filter(({ garage_id }) => garage_id !== call.garage_ids[0]);

function setProperties(call: Call) {
  const { garage_property_request_v1: input = [] } = read({ garage_property_request_v1: listOf(anything) }, call.body);
  return input.map((item) => setProperty(call, item));
}

export const garages: Requests = {
  'GET customer/garage/:g': garageOf,
  'POST customer/garage': anyGarage(createGarage),
  'PUT customer/garage/:g': updateGarage,
  'GET customer/garage/:g/group/:group_id': acrossGroup(list(otherBranches)),
  'POST customer/garage/:g/extra_information': storeAnswers,
  'PUT customer/garage/:g/remark': (call) => void change(call, Garage, garageOf(call), { remark: Garage.read(call.body).remark }),

  'GET customer/garage/:g/property/v1/names': (call) =>
    (call.query['property_names'] ?? '').split(',').flatMap((name) => storedProperty(call, name) ?? []),
  'GET customer/garage/:g/property/v1/name': (call) => storedProperty(call, call.query['property_name'] ?? ''),
  'POST customer/garage/:g/property/v1': (call) => setProperty(call, call.body),
  'POST customer/garage/:g/property/v1/bulk': setProperties,
  'DELETE customer/garage/:g/property/v1/:id': (call) => call.store.remove(find(call, Property, call.params['id']).id),
};
