import { changes, creates, list, nothing, page, type Requests, unavailable } from './engine/answers';
import { search } from './engine/filters';
import { flag, kind, text, type RecordOf } from './engine/records';

export const packageType = kind('package type', 'category_code', { category_name: text, active: flag, default: flag });

// packages refer to their type by its code as a text
const typeView = (type: RecordOf<typeof packageType>) => ({ ...type, category_code: String(type.category_code) });

export const packages = (): Requests => ({
  'GET oms/service_package': list(),
  'GET oms/service_package/v1': page('content'),
  'POST oms/service_package': unavailable,
  'PUT oms/service_package/:id': unavailable,
  'GET oms/servicePackageCategory': list(search(packageType), typeView),
  'POST oms/servicePackageCategory': creates(packageType, typeView),
  'PUT oms/servicePackageCategory/:id': changes(packageType, typeView),
  'POST oms/amc_package': unavailable,
  'GET oms/amc_package': page('content'),
  'GET oms/amc_package/:id': nothing,
  'GET oms/customer_amc_package': nothing,
  'POST oms/customer_amc_package': unavailable,
  'GET oms/customer_amc_package/:id': nothing,
  'GET oms/customer_amc_package/all': list(),
  'GET oms/outsource_work': list(),
});
