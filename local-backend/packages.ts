import type * as app from '#backend/packages';
import { list, page, type Requests } from './engine/answers';
import { add, change, checkName, find, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, contains, where } from './engine/filters';
import { search } from './engine/search';
import { flag, flags, ignored, defineRecord, listOf, numbers, record, text, texts, type RecordOf, type StoresAll } from './engine/records';
import { checkPackage } from './price-limits';
import { partLine, serviceLine } from './records/orders';
import { forVehicle } from './vehicles';

export const PackageType = defineRecord('package type', 'category_code', { category_name: text, active: flag, default: flag }, {}, [
  'category_name',
]) satisfies StoresAll<app.PackageType>;

// packages refer to the code of their type as text
const typeView = (type: RecordOf<typeof PackageType>) => ({ ...type, category_code: String(type.category_code) });

export const ServicePackage = defineRecord(
  'service package',
  'service_package_id',
  {
    ...texts('service_package_name package_type description image_link'),
    ...flags('publish active generic is_doorstep'),
    ...numbers('vehicle_class_id discount mrp'),
    vehicles: listOf(record(numbers('brand_id model_id'))),
    services_json: listOf(serviceLine),
    parts_json: listOf(partLine),
    // derived from the lines
    ...ignored('services_list parts_list'),
  },
  {},
  ['service_package_name'],
) satisfies StoresAll<app.ServicePackageRequest>;
type ServicePackage = RecordOf<typeof ServicePackage>;

export const packageView = ({ is_doorstep: doorstep, services_json = [], parts_json = [], ...servicePackage }: ServicePackage) => ({
  ...servicePackage,
  doorstep,
  services_json,
  parts_json,
  service_ids_list: services_json.map(({ service_id }) => service_id),
  part_ids_list: parts_json.map(({ part_id }) => part_id),
});

const isGeneric = ({ generic }: ServicePackage) => generic !== false;
const findPackages = search(ServicePackage, {
  active: where(({ active }, input) => String(active !== false) === input),
  package_ids: among('service_package_id'),
  package_name: contains('service_package_name'),
  model_id: forVehicle('model_id', isGeneric),
  brand_id: forVehicle('brand_id', isGeneric),
});

function checkType(call: Call, code: string | undefined): void {
  if (code) find(call, PackageType, code);
}

function createPackage(call: Call) {
  const input = ServicePackage.read(call.body);
  checkType(call, input.package_type);
  checkPackage(call, input);
  return packageView(add(call, ServicePackage, input));
}

/** If the request has null for the lines, the stored ones stay. */
function updatePackage(call: Call) {
  const stored = find(call, ServicePackage, call.params['id']);
  const { services_json = stored.services_json, parts_json = stored.parts_json, ...changes } = ServicePackage.read(call.body);
  // the stored type may have been deleted since, so only a new type is checked
  if (changes.package_type !== stored.package_type) checkType(call, changes.package_type);
  const newValues = { ...changes, services_json, parts_json };
  checkPackage(call, { ...stored, ...newValues }, stored);
  return packageView(change(call, ServicePackage, stored, newValues));
}

function createType(call: Call) {
  const input = PackageType.read(call.body);
  checkName(call, PackageType, 'category_name', input);
  return typeView(add(call, PackageType, input));
}

function updateType(call: Call) {
  const stored = find(call, PackageType, call.params['id']);
  if (stored.default) throw new Refusal("This is a default package type, so it can't be changed");
  const input = PackageType.read(call.body);
  checkName(call, PackageType, 'category_name', input, stored);
  return typeView(change(call, PackageType, stored, input));
}

export const packages: Requests = {
  'GET oms/service_package': list(findPackages, packageView),
  'GET oms/service_package/v1': page('content', findPackages, packageView),
  'POST oms/service_package': createPackage,
  'PUT oms/service_package/:id': updatePackage,
  'GET oms/servicePackageCategory': list(search(PackageType), typeView),
  'POST oms/servicePackageCategory': createType,
  'PUT oms/servicePackageCategory/:id': updateType,
};
