import { changes, creates, list, one, page, type Requests } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { among, holds, search, where } from './engine/filters';
import { anything, flag, flags, kind, listOf, number, numbers, record, text, texts, type RecordOf } from './engine/records';
import { utcNow } from './engine/times';
import { sum } from './money';
import { part, partView, service, serviceView } from './records/catalogue';
import { contract, terms, type Contract } from './records/contracts';
import { order, partLine, serviceLine, type Line } from './records/orders';
import { forVehicle } from './vehicles';

export const packageType = kind('package type', 'category_code', { category_name: text, active: flag, default: flag });

// packages refer to their type by its code as a text
const typeView = (type: RecordOf<typeof packageType>) => ({ ...type, category_code: String(type.category_code) });

export const servicePackage = kind('service package', 'service_package_id', {
  ...texts('service_package_name package_type description image_link'),
  ...flags('publish active generic is_doorstep'),
  ...numbers('vehicle_class_id discount mrp'),
  vehicles: listOf(record(numbers('brand_id model_id'))),
  services_json: listOf(serviceLine),
  parts_json: listOf(partLine),
});
type ServicePackage = RecordOf<typeof servicePackage>;

export const packageView = ({ is_doorstep: doorstep, services_json = [], parts_json = [], ...known }: ServicePackage) => ({
  ...known,
  ...{ doorstep, services_json, parts_json },
  service_ids_list: services_json.map(({ service_id }) => service_id),
  part_ids_list: parts_json.map(({ part_id }) => part_id),
});

const isGeneric = ({ generic }: ServicePackage) => generic !== false;
const found = search(servicePackage, {
  active: where(({ active }, given) => String(active !== false) === given),
  package_ids: among('service_package_id'),
  package_name: holds('service_package_name'),
  model_id: forVehicle('model_id', isGeneric),
  brand_id: forVehicle('brand_id', isGeneric),
});

/** Lines that are sent as null stay. */
function updatePackage(call: Call) {
  const stored = find(call, servicePackage, call.params['id']);
  const { services_json = stored.services_json, parts_json = stored.parts_json, ...given } = servicePackage.read(call.body);
  return packageView(change(call, servicePackage, stored, { ...given, services_json, parts_json }));
}

/** What contracts are sold from. */
export const contractPackage = kind(
  'contract package',
  'id',
  { ...terms, ...texts('name amc_package_type applicable_to'), validity_in_months: number, tax_category: anything },
  { service_id: number },
);
const contractPackageView = (known: RecordOf<typeof contractPackage>, call: Call) => ({
  ...known,
  service: serviceView(find(call, service, known.service_id)),
});

/** On an order, a service of its name stands for the contract. */
export function createContractPackage(call: Call) {
  const given = contractPackage.read(call.body);
  const { service_id } = add(call, service, { service_name: given.name, price: given.total_price, is_generic: true, active: true });
  return contractPackageView(add(call, contractPackage, { ...given, service_id }), call);
}

/** A contract with what its orders have used of it. */
function contractView(known: Contract, call: Call) {
  const { store } = call;
  const { services = [], parts = [], customer_package_id: customer_amc_package_id } = known;
  const orders = store.all(order, { customer_amc_package_id }).filter((one) => one.order_status !== 'CANCELLED' && !one.amc_invoice);
  const usedServices = orders.flatMap(({ services_break_up = [] }) => services_break_up);
  const usedParts = orders.flatMap(({ parts_break_up = [] }) => parts_break_up);
  const quantity = (lines: Line[]) => sum(lines.map((line) => line.quantity));
  return {
    ...known,
    services: services.map((item) => ({ ...item, availed_quantity: quantity(usedServices.filter((line) => line.service_id === item.id)) })),
    parts: parts.map((item) => ({ ...item, availed_quantity: quantity(usedParts.filter((line) => line.part_id === item.id)) })),
    services_list: services.flatMap(({ id }) => store.get(service, id!) ?? []).map(serviceView),
    parts_list: parts.flatMap(({ id }) => store.get(part, id!) ?? []).map((one) => partView(one, call)),
  };
}

const contracts = search(contract, { customer_id: among('customer_id'), vehicle_id: among('vehicle_id') });

function currentContract(call: Call) {
  const newest = contracts(call).find(({ expiry_date = '' }) => call.query['include_inactive'] === 'true' || expiry_date >= utcNow());
  return newest && contractView(newest, call);
}

export const packages: Requests = {
  'GET oms/service_package': list(found, packageView),
  'GET oms/service_package/v1': page('content', found, packageView),
  'POST oms/service_package': creates(servicePackage, packageView),
  'PUT oms/service_package/:id': updatePackage,
  'GET oms/servicePackageCategory': list(search(packageType), typeView),
  'POST oms/servicePackageCategory': creates(packageType, typeView),
  'PUT oms/servicePackageCategory/:id': changes(packageType, typeView),
  'POST oms/amc_package': createContractPackage,
  'GET oms/amc_package': page('content', search(contractPackage, { applicable_to: among('applicable_to') }), contractPackageView),
  'GET oms/amc_package/:id': one(contractPackage, contractPackageView),
  'GET oms/customer_amc_package': currentContract,
  'POST oms/customer_amc_package': creates(contract, contractView),
  'GET oms/customer_amc_package/:id': one(contract, contractView),
  'GET oms/customer_amc_package/all': list(contracts, contractView),
  'GET oms/outsource_work': list(),
};
