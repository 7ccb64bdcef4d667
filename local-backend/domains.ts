import { rolesFor } from './access';
import { only, type Requests } from './engine/answers';
import { appointments } from './appointments';
import { audits } from './audits';
import { bays } from './bays';
import { catalogue } from './catalogue';
import { catalogueCsv } from './catalogue-csv';
import { contracts } from './contracts';
import { customers } from './customers';
import { engagement } from './engagement';
import { files } from './files';
import { garages } from './garages';
import { inspections } from './inspections';
import { integrations } from './integrations';
import { invoices } from './invoices';
import { ledgers } from './ledgers';
import { lists } from './lists';
import { orders } from './orders';
import { packages } from './packages';
import { payments } from './payments';
import { purchaseOrders } from './purchase-orders';
import { reports } from './reports';
import { shifts } from './shifts';
import { stock } from './stock';
import { stockIn } from './stock-in';
import { technicians } from './technicians';
import { transfers } from './transfers';
import { users } from './users';
import { vehicles } from './vehicles';
import { vendors } from './vendors';

const DOMAINS = [
  users,
  garages,
  lists,
  customers,
  vehicles,
  orders,
  invoices,
  payments,
  appointments,
  inspections,
  technicians,
  bays,
  shifts,
  catalogue,
  catalogueCsv,
  stock,
  purchaseOrders,
  stockIn,
  vendors,
  packages,
  contracts,
  audits,
  transfers,
  ledgers,
  reports,
  engagement,
  integrations,
  files,
];

/** All requests that this service supports. */
export function requests(): Requests {
  const all: Requests = {};
  for (const [address, handler] of DOMAINS.flatMap((domain) => Object.entries(domain))) {
    if (address in all) throw new Error(`"${address}" is in two domains`);
    all[address] = only(rolesFor(address), handler);
  }
  return all;
}
