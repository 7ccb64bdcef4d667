import { storeMaster } from '../master-history';
import type { Call } from '../engine/call';
import { search } from '../engine/search';
import { Service, serviceView } from '../records/catalogue';
import { amount, code, tableOf, text, word, type StoresRow } from './columns';
import { categoryNamed, NEW_MASTER, newIn, taxName, taxNamed } from './names';
import { checkMay } from './rights';
import { SameMaster } from './same-master';

export const serviceColumns = {
  service_number: code('Service number'),
  service_name: word('Service name'),
  description: text('Description'),
  sac: code('SAC'),
  component_category: word('Category'),
  hours: amount('Hours'),
  price: amount('Price'),
  tax: word('Tax'),
};
export const keysOfService = { service_number: serviceColumns.service_number, service_name: serviceColumns.service_name };

export const activeServices = (call: Call) => search(Service)(call).filter(({ active }) => active !== false);
export const findsService = (call: Call) => new SameMaster<Service>(activeServices(call), 'service_number', 'service_name', keysOfService);

/** Returns a function that stores a row as a service. */
export function takeServices(call: Call): StoresRow<typeof serviceColumns> {
  const services = findsService(call);
  return (row, typed) => {
    if (!Object.keys(typed).length) return;
    const existing = services.find(row.service_number, row.service_name);
    if (!existing) services.checkNew(row, typed);
    const { tax: named, ...own } = existing ? typed : row;
    const input: Partial<Service> = { ...own };
    if (named) {
      const tax = taxNamed(call, serviceColumns.tax, named, existing?.tax_category_id);
      input.tax_category_id = tax?.tax_category_id;
      if (tax?.hsn_or_sac && tax.tax_category_id !== existing?.tax_category_id && !row.sac) input.sac = tax.hsn_or_sac;
    }
    // every service takes time, so 0 hours become 1
    if (own.hours === 0) input.hours = 1;
    if (own.component_category) input.component_category = categoryNamed(call, 'SERVICE', own.component_category);

    const changes = existing && newIn(input, existing);
    if (changes && !Object.keys(changes).length) return;
    if (existing) checkMay(call, 'PUT oms/service/:id', serviceColumns.service_name.label);
    services.put(storeMaster(call, Service, serviceView, existing ? changes! : { ...NEW_MASTER, ...input }, existing), existing);
  };
}

export const servicesTable = (call: Call): string =>
  tableOf(
    serviceColumns,
    activeServices(call).map((activeService) => ({ ...activeService, tax: taxName(call, activeService.tax_category_id) })),
  );
