import { list, page, type Requests, unavailable } from './engine/answers';
import { idList } from './engine/call';

const GENERIC_PARTS = `Air filter|Alternator belt|Battery|Brake disc|Brake fluid|Brake pads|Brake shoes|Bumper|Cabin filter|Clutch plate|Coolant
Engine oil|Fuel filter|Headlamp bulb|Horn|Oil filter|Radiator|Shock absorber|Spark plug|Tail lamp|Timing belt|Tyre|Wheel bearing|Wiper blade`;
const GENERIC_SERVICES = `AC gas refill|Battery check|Body polish|Brake overhaul|Clutch overhaul|Denting and painting|Engine tuning|General service
Oil change|Radiator flush|Road test|Suspension repair|Tyre rotation|Vehicle wash|Wheel alignment|Wheel balancing`;

const entries = (table: string) => table.split(/[|\n]/).map((name, index) => ({ id: index + 1, name }));
/** Names that every garage may use without a master of its own. */
export const genericParts = entries(GENERIC_PARTS).map(({ id, name }) => ({ part_id: id, part_name: name }));
export const genericServices = entries(GENERIC_SERVICES).map(({ id, name }) => ({ service_id: id, service_name: name }));

export const catalogue = (): Requests => ({
  'GET oms/part/v3': page('part_response_list'),
  'GET oms/part_recommendation': page('part_response_list'),
  'GET oms/part/other/vendor': page('part_response_list'),
  'GET oms/part': list(),
  'GET oms/part/all': list(),
  'GET oms/part/all/lucene': list(),
  'GET oms/part/all/number': list(),
  'GET oms/part/present': () => false,
  'GET oms/part/:id/vehicles': list(),
  'POST oms/part': unavailable,
  'PUT oms/part/:id': unavailable,
  'POST oms/part/list': unavailable,
  'POST oms/part/list/present': list(),
  'GET oms/service/v2/lucene': page('service_response_list'),
  'GET oms/service': list(),
  'GET oms/service/all': list(),
  'GET oms/service/all/lucene': list(),
  'GET oms/service/all/number': list(),
  'GET oms/service/present': () => false,
  'GET oms/service/:id/vehicles': list(),
  'POST oms/service': unavailable,
  'PUT oms/service/:id': unavailable,
  'GET user/part/all': () => genericParts,
  'GET user/service/all': () => genericServices,
  'POST user/part/list': ({ body }) => genericParts.filter(({ part_id }) => idList(body).includes(part_id)),
  'POST user/service/list': ({ body }) => genericServices.filter(({ service_id }) => idList(body).includes(service_id)),
  'GET oms/component_category': list(),
  'POST oms/component_category': unavailable,
  'GET oms/component_category/v1': list(),
  'POST oms/component_category/v1': unavailable,
  'PUT oms/component_category/:id': unavailable,
  'DELETE oms/component_category/:id': unavailable,
  'GET oms/manufacturer': list(),
  'POST oms/manufacturer': unavailable,
  'PUT oms/manufacturer/:id': unavailable,
  'GET activity/master_audit/GLOBAL': () => null,
  'GET oms/part_customer_price': page('content'),
  'GET oms/part_customer_price/search': page('content'),
  'POST oms/part_customer_price': unavailable,
  'DELETE oms/part_customer_price/:id': unavailable,
  'GET oms/service_customer_price': page('content'),
  'GET oms/service_customer_price/search': page('content'),
  'POST oms/service_customer_price': unavailable,
  'DELETE oms/service_customer_price/:id': unavailable,
  'POST oms/part/csv': unavailable,
  'POST oms/service/csv': unavailable,
  'POST oms/stock/csv': unavailable,
  'GET oms/stock/sample': unavailable,
  'GET oms/vendor_price/csv': unavailable,
  'POST oms/vendor_price/csv': unavailable,
  'GET oms/part_customer_price/csv': unavailable,
  'POST oms/part_customer_price/csv': unavailable,
  'GET oms/service_customer_price/csv': unavailable,
  'POST oms/service_customer_price/csv': unavailable,
  'GET oms/ho/csv': page('content'),
  'POST oms/ho/csv': unavailable,
  'POST oms/outsource_work': unavailable,
  'GET analytics/sample/csv/part': unavailable,
  'GET analytics/sample/csv/service': unavailable,
});
