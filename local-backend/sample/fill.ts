/*
 * Builds the sample data in one transaction. Garages come first, because their ids tie users and
 * requests to a garage, then the users, then the makes and models that parts and services refer
 * to. After that each garage gets its lists, parts, services, customers and vendors, and its
 * orders, deliveries and costs run as events. Transfers wait until every garage is filled. The
 * steps for a garage act through a call, which joins the store, one user and that garage.
 */
import { createContractPackage } from '../contracts';
import { Garage, GarageUser, hasRole, OWNER } from '../engine/accounts';
import { callIn, type Call } from '../engine/call';
import type { Store } from '../engine/store';
import { at, utcNow } from '../engine/times';
import { setProperty } from '../garage-properties';
import { TaxCategory, taxView } from '../lists';
import { addMakes } from '../makes';
import { createDefaultLists } from '../new-garage';
import { addTheRest } from './around';
import { addCustomers } from './customers';
import { costEvents } from './costs';
import { garages, pricesIn, type Branch } from './garages';
import { runEvents, workingHours } from './hours';
import { CONTRACT } from './lists';
import { addMasters, addSampleMakes } from './masters';
import { orderEvents } from './orders';
import { people, type Person } from './people';
import { addVendors, addPurchases, deliveryEvents } from './purchases';
import { createRandom } from './random';
import { SIZES } from './sizes';
import { addTransfers } from './transfers';
import { addSlots } from './visits';

/** How many working days ago each garage began, which is before its first order. */
const FOUNDED_DAYS_AGO = 45;

/** Fills an empty store with garages that look as if they had been at work for some weeks. */
export function fill(store: Store, sizes = SIZES): Store {
  store.inTransaction(() => {
    const ids = addGarages(store);
    addPeople(store, ids);
    addSampleMakes(store);
    for (const branch of Object.keys(garages) as Branch[]) {
      const home = store.get(Garage, ids[branch])!;
      const staff = store.all(GarageUser).filter((user) => user.garages?.includes(home.garage_id) && hasRole(user, OWNER, 'CREATE_ORDER'));
      // The last matching user makes the garage's requests, so each garage needs at least one.
      const call = callOf(store, staff.at(-1)!, home.garage_id);
      const random = createRandom(home.garage_id);
      // the sample data in these lists is English in every garage
      createDefaultLists(call, { ...home, language_code: 'en' });
      if (branch === 'whitefield') setProperty(call, { property_name: 'isInspectionEnabled', property_value: 'true' });
      if (branch === 'koramangala') setProperty(call, { property_name: 'isShowPurchasePrice', property_value: 'true' });
      // this also adds a service. It is added before the others, because lists begin with the newest services, which should be everyday
      // ones
      const tax = call.store.all(TaxCategory, { garage_id: home.garage_id }).at(-1);
      createContractPackage({
        ...call,
        body: { ...CONTRACT, total_price: pricesIn(call)(CONTRACT.total_price), tax_category: tax && taxView(tax, call) },
      });
      const size = sizes[branch];
      const hours = workingHours(call);
      // Rounded up, so that a last day with fewer orders counts too: 100 orders at 8 a day make 13
      // days.
      const days = Math.ceil(size.orders / size.daily);
      // customers and parts exist before the first order
      const choice = at(hours.ago(FOUNDED_DAYS_AGO), () => {
        const masters = addMasters(call, random, size);
        return { ...masters, vehicles: addCustomers(call, random, home, size.customers) };
      });
      const vendors = addVendors(call, random);
      const workers = staff.map((user) => ({ ...call, user }));
      // The three lists are sorted together by time, so orders, deliveries and costs mix whatever
      // their order here. Purchases follow once all of these events have run.
      runEvents([
        ...orderEvents(workers, hours, choice, size),
        ...deliveryEvents(call, hours, choice, vendors, days),
        ...costEvents(call, size.daily),
      ]);
      addPurchases(call, random, hours, choice, vendors);
      if (branch === 'indiranagar') addSlots(call);
      addTheRest(call, random, hours, choice);
    }
    addTransfers((branch) => callOf(store, store.all(GarageUser, { mobile_number: people.rajesh.mobile_number })[0]!, ids[branch]));
    // Adds the remaining makes. This stays after the loop, because addMasters chooses from all car
    // brands in the store, and further brands would change its choice.
    addMakes(store);
  });
  return store;
}

function addGarages(store: Store): Record<Branch, number> {
  const ids = {} as Record<Branch, number>;
  for (const branch of Object.keys(garages) as Branch[]) {
    const { group, ...values } = garages[branch];
    const added = store.add(Garage, { inventory_enabled: true, active: true, created_at: utcNow(), ...values });
    ids[branch] = added.garage_id;
    // A branch takes the id of its group's first garage, which must stand earlier in `garages`:
    // whitefield gets the id of indiranagar. Without a group, as for riyadh, the garage's own id
    // is used. That id exists only after `add`, hence the second write.
    const group_id = ids[group ?? branch];
    store.save(Garage, { ...added, garage_group_id: group_id, ...(group && { group_id }) });
  }
  return ids;
}

function addPeople(store: Store, ids: Record<Branch, number>): void {
  for (const { garages: branches, ...person } of Object.values<Person>(people)) {
    const [first_name, last_name] = person.display_name.split(' ');
    // The person's own values are spread after these, so they can replace a default such as the
    // language.
    const standard = { country_phone_code: '91', language_code: 'en', is_active: true, first_name, last_name };
    // The group comes from the person's first branch, so each person needs at least one, and the
    // garages must be stored already.
    const { garage_group_id } = store.get(Garage, ids[branches[0]!])!;
    store.add(GarageUser, { ...standard, ...person, garage_group_id, garages: branches.map((branch) => ids[branch]) });
  }
}

/** A request of this user in a sample garage. */
const callOf = (store: Store, user: GarageUser, garage_id: number): Call => ({ ...callIn(store, garage_id), user, reach: [garage_id] });
