import type * as app from '#backend/catalogue';
import { customerPrice, customerPrices } from './customer-prices';
import { acrossGroup, bodyList, byIds, list, page, type Requests, type Handler } from './engine/answers';
import { add, change, checkName, find, idList, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, contains, where, type Filters } from './engine/filters';
import { type Found, addToIndex, readSome, refineRows, search } from './engine/search';
import {
  asText,
  flags,
  defineRecord,
  number,
  plain,
  read,
  texts,
  type Audited,
  type RecordType,
  type RecordOf,
  type StoresAll,
} from './engine/records';
import { masterHistory, storeMaster } from './master-history';
import { Manufacturer, Part, partAt, partView, Service, serviceView } from './records/catalogue';
import { Order } from './records/orders';
import { VendorPrice } from './records/vendors';
import { stockOf } from './stock-entries';
import { forVehicle } from './vehicles';

export const Category = defineRecord(
  'category',
  'component_category_id',
  { ...texts('component_category_name type'), ...flags('active is_generic') },
  { parent_id: number },
  ['component_category_name'],
) satisfies StoresAll<app.ComponentCategoryRequest>;
type Category = RecordOf<typeof Category>;

const GENERIC_PARTS = `Air filter|Alternator belt|Battery|Brake disc|Brake fluid|Brake pads|Brake shoes|Bumper|Cabin filter|Clutch plate|Coolant
Engine oil|Fuel filter|Headlamp bulb|Horn|Oil filter|Radiator|Shock absorber|Spark plug|Tail lamp|Timing belt|Tyre|Wheel bearing|Wiper blade`;
const GENERIC_SERVICES = `AC gas refill|Battery check|Body polish|Brake overhaul|Clutch overhaul|Denting and painting|Engine tuning|General service
Oil change|Radiator flush|Road test|Suspension repair|Tyre rotation|Vehicle wash|Wheel alignment|Wheel balancing`;

const parseNames = (table: string) => table.split(/[|\n]/).map((name, index) => ({ id: index + 1, name }));
/** Common parts that every garage can use without creating them. */
export const genericParts = parseNames(GENERIC_PARTS).map(({ id, name }) => ({ part_id: id, part_name: name }));
export const genericServices = parseNames(GENERIC_SERVICES).map(({ id, name }) => ({ service_id: id, service_name: name }));

const isGeneric = ({ is_generic }: Part | Service) => is_generic !== false;
const vehicleFilters = {
  brand_id: forVehicle('brand_id', isGeneric),
  model_id: forVehicle('model_id', isGeneric),
  category_name: (name: string) => (item: Part | Service) => item.component_category === name,
};

const isActive = ({ active }: { active?: boolean }) => active !== false;
const active = <T extends { active?: boolean }>(rows: Found<T>) => refineRows(rows, (all) => all.filter(isActive));
addToIndex(Part, 'active');
addToIndex(Service, 'active');
export const partFilters: Filters<Part> = {
  ...vehicleFilters,
  part_name: contains('part_name', 'part_number', 'part_barcode', 'sku'),
  manufacturer_ids: among('manufacturer_id'),
  // despite its name, the choice "Generic Parts" shows only parts that fit all vehicles
  include_generic_parts: where(({ is_generic }, input) => input !== 'true' || is_generic !== false),
};
const serviceFilters: Filters<Service> = { ...vehicleFilters, service_name: contains('service_name', 'service_number') };
const parts = active(search(Part, partFilters));

const partInStock = (part: Part, call: Call) => ({ ...partView(part, call), stock_master: stockOf(call, part.part_id) });

/** A part with the price agreed with the customer in the query, and with its stock if requested. */
function partWithPrice(part: Part, call: Call) {
  const view = call.query['include_stock'] === 'true' ? partInStock : partView;
  return { ...view(part, call), price: customerPrice(call, 'part', part.part_id) };
}

/** A service with the price agreed with the customer in the query, otherwise with its usual price. */
const serviceWithPrice = (service: Service, call: Call) => ({
  ...serviceView(service),
  price: customerPrice(call, 'service', service.service_id) ?? service.price,
});

/** The number of latest orders that recommendations are based on. */
const ORDERS_READ = 500;
/** The parts on the garage's latest orders, the most frequent first. */
function recommended(call: Call) {
  const useCounts = new Map<number, number>();
  for (const { parts_break_up = [] } of readSome(search(Order), call, (all) => all.slice(0, ORDERS_READ)))
    for (const { part_id = 0 } of parts_break_up) useCounts.set(part_id, (useCounts.get(part_id) ?? 0) + 1);
  return parts(call)
    .map((part) => ({ ...part, count: useCounts.get(part.part_id) ?? 0 }))
    .filter(({ count }) => count)
    .sort((a, b) => b.count - a.count);
}

/** Parts for which no price was agreed with the vendor. */
const partsWithoutPrice = (call: Call) => {
  const pricedIds = new Set(call.store.all(VendorPrice, { vendor_id: Number(call.query['vendor_id']) }).map(({ part_id }) => part_id));
  return parts(call).filter(({ part_id }) => !pricedIds.has(part_id));
};

const services = active(search(Service, serviceFilters));

/** Whether another active part or service has this name or number. */
const isNameTaken =
  <T extends Audited & { active?: boolean }>(recordType: RecordType<T>, name: keyof T & string, code: keyof T & string): Handler =>
  (call) =>
    call.store
      .all(recordType, { garage_id: call.garage_ids[0] } as Partial<T>)
      .some(
        (item) =>
          isActive(item) &&
          asText(item[recordType.id]) !== call.query[recordType.id] &&
          [name, code].some((member) => call.query[member] && plain(item[member]) === plain(call.query[member])),
      );

const storesMaster =
  <T extends Audited>(recordType: RecordType<T>, view: (item: T, call: Call) => object): Handler =>
  (call) => {
    const { id } = call.params;
    return view(storeMaster(call, recordType, view, recordType.read(call.body), id ? find(call, recordType, id) : undefined), call);
  };

function storeManufacturer(call: Call) {
  const { id } = call.params;
  const stored = id ? find(call, Manufacturer, id) : undefined;
  const input = Manufacturer.read(call.body);
  checkName(call, Manufacturer, 'manufacturer_name', input, stored);
  return stored ? change(call, Manufacturer, stored, input) : add(call, Manufacturer, input);
}

function categoryTree(call: Call) {
  const all = search(Category, { type: among('type') })(call).reverse();
  const branch = (parent_id?: number): (Category & { sub_category_list?: unknown[] })[] =>
    all
      .filter((item) => item.parent_id === parent_id)
      .map((item) => {
        const sub_category_list = branch(item.component_category_id);
        return sub_category_list.length ? { ...item, sub_category_list } : item;
      });
  return branch();
}

function createCategory(call: Call) {
  const { parent_id } = read({ parent_id: number }, call.body);
  if (parent_id) find(call, Category, parent_id);
  const input = Category.read(call.body);
  checkName(call, Category, 'component_category_name', input, undefined, { type: input.type });
  return add(call, Category, { active: true, ...input, parent_id });
}

/** Parts and services store the name of their category, so they are changed as well. */
function renameCategory(call: Call) {
  const stored = find(call, Category, call.params['id']);
  const { component_category_name } = Category.read(call.body);
  checkName(call, Category, 'component_category_name', { component_category_name }, stored, { type: stored.type });
  const inCategory = { garage_id: stored.garage_id, component_category: stored.component_category_name };
  const renamed = { component_category: component_category_name };
  if (stored.type === 'PART') for (const part of call.store.all(Part, inCategory)) storeMaster(call, Part, partView, renamed, part);
  else for (const service of call.store.all(Service, inCategory)) storeMaster(call, Service, serviceView, renamed, service);
  return change(call, Category, stored, { component_category_name });
}

/**
 * Refuses to delete a category with subcategories, because they would be lost. Parts and services keep the category's name, so they belong
 * to it again if it is created again.
 */
function deleteCategory(call: Call) {
  const { component_category_id: parent_id } = find(call, Category, call.params['id']);
  if (call.store.all(Category, { parent_id }).length) throw new Refusal('Please delete its subcategories first');
  call.store.remove(parent_id);
}

export const catalogue: Requests = {
  'GET oms/part/v3': page('part_response_list', parts, partWithPrice, 100),
  'GET oms/part_recommendation': page('part_response_list', recommended, partWithPrice, 100),
  'GET oms/part/other/vendor': page('part_response_list', partsWithoutPrice, partInStock, 100),
  'GET oms/part': list(parts, partView),
  'GET oms/part/all': list(byIds(Part, 'part_ids'), partView),
  'GET oms/part/all/lucene': list(byIds(Part, 'part_ids'), partView),
  'GET oms/part/all/number': list(active(search(Part, { part_numbers: among('part_number') })), partView),
  'GET oms/part/present': isNameTaken(Part, 'part_name', 'part_number'),
  'GET oms/part/:id/vehicles': (call) => find(call, Part, call.params['id']).vehicles ?? [],
  'POST oms/part': storesMaster(Part, partView),
  'PUT oms/part/:id': storesMaster(Part, partView),
  // for stock transfers: copies parts of another branch that this one doesn't have yet
  'POST oms/part/list': (call) => bodyList(call).map((item) => storeMaster(call, Part, partView, Part.read(item))),
  'POST oms/part/list/present': acrossGroup((call) =>
    bodyList(call)
      // the request contains complete parts, but only their ids are needed
      .map((item) => find(call, Part, Number({ ...item }['part_id'])))
      .filter((item) => !partAt(call, Number(call.query['garage_id']), item))
      .map((item) => partView(item, call)),
  ),
  'GET oms/service/v2/lucene': page('service_response_list', services, serviceWithPrice, 100),
  'GET oms/service': list(services, serviceView),
  'GET oms/service/all': list(byIds(Service, 'service_ids'), serviceView),
  'GET oms/service/all/lucene': list(byIds(Service, 'service_ids'), serviceView),
  'GET oms/service/all/number': list(active(search(Service, { service_numbers: among('service_number') })), serviceView),
  'GET oms/service/present': isNameTaken(Service, 'service_name', 'service_number'),
  'GET oms/service/:id/vehicles': (call) => find(call, Service, call.params['id']).vehicles ?? [],
  'POST oms/service': storesMaster(Service, serviceView),
  'PUT oms/service/:id': storesMaster(Service, serviceView),
  'GET user/part/all': () => genericParts,
  'GET user/service/all': () => genericServices,
  'POST user/part/list': ({ body }) => genericParts.filter(({ part_id }) => idList(body).includes(part_id)),
  'POST user/service/list': ({ body }) => genericServices.filter(({ service_id }) => idList(body).includes(service_id)),
  'GET oms/component_category': list(search(Category)),
  'POST oms/component_category': createCategory,
  'GET oms/component_category/v1': categoryTree,
  'POST oms/component_category/v1': createCategory,
  'PUT oms/component_category/:id': renameCategory,
  'DELETE oms/component_category/:id': deleteCategory,
  'GET oms/manufacturer': list(search(Manufacturer)),
  'POST oms/manufacturer': storeManufacturer,
  'PUT oms/manufacturer/:id': storeManufacturer,
  ...masterHistory,
  ...customerPrices,
};
