import { lines, measureNewTotal } from './new-total';

const package_data = { service_package_id: 1, active: true, services_json: lines('service'), parts_json: lines('part') };

export default measureNewTotal({
  name: 'Package',
  address: '/garage-packages',
  params: { editing: { package_data } },
  row: 'app-item-row',
  total: 'ion-modal ion-footer .vm-total',
});
