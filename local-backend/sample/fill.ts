import type { Call } from '../engine/call';
import type { Store } from '../engine/store';
import { utcNow } from '../engine/times';
import { garage } from '../garages';
import { equip } from '../new-garage';
import { garageUser, type GarageUser } from '../users';
import { garages, type Branch } from './garages';
import { people, type Person } from './people';

/** Fills an empty store with garages that look as if they had been at work for a while. */
export function fill(store: Store): Store {
  store.atOnce(() => {
    const ids = addGarages(store);
    const owners = addPeople(store, ids);
    for (const branch of Object.keys(garages) as Branch[]) {
      const call = doneBy(store, owners[branch], ids[branch]);
      equip(call, store.get(garage, ids[branch])!);
    }
  });
  return store;
}

function addGarages(store: Store): Record<Branch, number> {
  const ids = {} as Record<Branch, number>;
  for (const branch of Object.keys(garages) as Branch[]) {
    const { group, ...values } = garages[branch];
    const added = store.add(garage, { inventory_enabled: true, active: true, created_at: utcNow(), ...values });
    ids[branch] = added.garage_id;
    const group_id = ids[group ?? branch];
    store.save(garage, { ...added, garage_group_id: group_id, ...(group && { group_id }) });
  }
  return ids;
}

/** Everybody who works there; answers each garage's first owner. */
function addPeople(store: Store, ids: Record<Branch, number>): Record<Branch, GarageUser> {
  const owners = {} as Record<Branch, GarageUser>;
  for (const { garages: branches, ...person } of Object.values<Person>(people)) {
    const [first_name, last_name] = person.display_name.split(' ');
    const standard = { country_phone_code: '91', language_code: 'en', is_active: true, first_name, last_name };
    const garage_group_id = store.get(garage, ids[branches[0]!])!.garage_group_id;
    const user = store.add(garageUser, { ...standard, ...person, garage_group_id, garages: branches.map((branch) => ids[branch]) });
    for (const branch of branches) owners[branch] ??= user;
  }
  return owners;
}

/** What a rule is told when the sample garage does something itself. */
function doneBy(store: Store, user: GarageUser, garage_id: number): Call {
  return {
    ...{ store, user, garage_ids: [garage_id], reach: [garage_id] },
    ...{ params: {}, query: {}, body: undefined, origin: '', print: () => undefined },
  };
}
