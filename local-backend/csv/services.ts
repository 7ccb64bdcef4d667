/*
 * Turns the rows of an uploaded table into stored services, and the active services back into a
 * table with the same columns. An importer keeps one finder for its rows: each row is matched,
 * completed with its tax and category, compared with the existing service and then stored. What is
 * stored goes back into the finder, so that later rows can mean it.
 */
import { storeMaster } from '../master-history';
import type { Call } from '../engine/call';
import { search } from '../engine/search';
import { Service, serviceView } from '../records/catalogue';
import { amount, code, tableOf, text, word, type RowImporter } from './columns';
import { findOrAddCategory, NEW_MASTER, changedValues, taxNameOf, findTax } from './names';
import { checkMay } from './rights';
import { MasterFinder } from './master-finder';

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
export const serviceFinder = (call: Call) =>
  new MasterFinder<Service>(activeServices(call), 'service_number', 'service_name', keysOfService);

/** Returns a function that stores a row as a service. */
export function serviceImporter(call: Call): RowImporter<typeof serviceColumns> {
  const services = serviceFinder(call);
  return (row, typed) => {
    if (!Object.keys(typed).length) return;
    const existing = services.find(row.service_number, row.service_name);
    if (!existing) services.checkNew(row, typed);
    // An existing service takes only `typed`, a new one the whole `row`. The tax is split off
    // because a service stores the id of its category, not the name.
    const { tax: named, ...own } = existing ? typed : row;
    const input: Partial<Service> = { ...own };
    if (named) {
      const tax = findTax(call, serviceColumns.tax, named, existing?.tax_category_id);
      input.tax_category_id = tax?.tax_category_id;
      // The SAC of the tax is taken over only if the category changes and the row has no SAC of
      // its own.
      if (tax?.hsn_or_sac && tax.tax_category_id !== existing?.tax_category_id && !row.sac) input.sac = tax.hsn_or_sac;
    }
    // every service takes time, so 0 hours become 1
    if (own.hours === 0) input.hours = 1;
    if (own.component_category) input.component_category = findOrAddCategory(call, 'SERVICE', own.component_category);

    const changes = existing && changedValues(input, existing);
    // A row that changes nothing ends here, before the right to change is checked.
    if (changes && !Object.keys(changes).length) return;
    if (existing) checkMay(call, 'PUT oms/service/:id', serviceColumns.service_name.label);
    // Passing the former service removes it from the finder, so a renamed service isn't found by
    // its old name.
    services.put(storeMaster(call, Service, serviceView, existing ? changes! : { ...NEW_MASTER, ...input }, existing), existing);
  };
}

export const servicesTable = (call: Call): string =>
  tableOf(
    serviceColumns,
    activeServices(call).map((activeService) => ({ ...activeService, tax: taxNameOf(call, activeService.tax_category_id) })),
  );
