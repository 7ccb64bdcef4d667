import { inject } from '@angular/core';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { CustomerService } from '#backend/customer.service';
import type { Page } from '#backend/paging';
import type { PriceRow } from '#blocks/catalogue/price-sheet/price-sheet';
import type { PriceKind } from '#blocks/catalogue/price-sheet/price-tab.component';
import { PriceLimits } from '#blocks/money/price-limits';
import { partPicker, servicePicker } from '#pages/pickers/dialogs';
import { csvUploadHistory } from '../dialogs';

const inCart = { quantity: 1, discount: 0 };

/** Must be called in an injection context, such as the initialisation of a page. */
export function priceKinds(customer_id: number, name?: string): Record<'service' | 'part', PriceKind> {
  const customers = inject(CustomerService);
  const dialogs = inject(DialogService);
  const { garage_id } = inject(StorageService).garage;

  const limits = inject(PriceLimits);
  const common = {
    hint: text('Add parts and services for which this customer has a special price.'),
    lacking: text('Please enter custom price'),
    saved: text('Saved'),
    isReadOnly: !limits.rights.mayChangePrices,
    takes: ({ former, masterPrice }: PriceRow) => limits.price(masterPrice, former || masterPrice),
  };

  const csv = (type: string, heading: string) => () => dialogs.open(csvUploadHistory, { type, heading, customerId: customer_id, name });
  const agreement = ({ price }: PriceRow) => ({ customer_id, garage_id, price: Number(price) });
  /** Converts a response to rows. Of search results, only the first page is shown. */
  const toRows = <T extends { id: number; price: number }>(
    { content, last, total_elements }: Page<T>,
    query: string,
    itemOf: (customerPrice: T) => Pick<PriceRow, 'itemId' | 'name' | 'masterPrice'>,
  ) => ({
    rows: content.map((customerPrice) => ({
      ...itemOf(customerPrice),
      priceId: customerPrice.id,
      former: customerPrice.price,
      price: customerPrice.price,
    })),
    last: last || !!query,
    total: total_elements,
  });

  return {
    service: {
      ...common,
      addText: text('Add service'),
      openCsv: csv('custom_service_pricing', text('Custom service pricing upload')),
      load: async (page, query) => {
        const response = query
          ? customers.getCustomerService(garage_id, customer_id, query, page)
          : customers.getCustomerServicePrice(customer_id, garage_id, page);
        return toRows(await response, query, ({ service_id, service_response: { service_display_name: name, price: masterPrice } }) => ({
          itemId: service_id,
          name,
          masterPrice,
        }));
      },
      save: (rows) => customers.serviceCustomerPriceRequest(rows.map((row) => ({ ...agreement(row), service_id: row.itemId }))),
      remove: (id) => customers.deleteCustomService(id),
      pick: async (rows) => {
        const already_selected = rows.map(({ itemId: service_id, name: service_display_name }) => ({
          ...inCart,
          service: { service_id, service_display_name },
        }));
        const picked = await dialogs.open(servicePicker, { already_selected });
        return picked?.cart.map(({ service: { service_id: itemId, service_display_name: name, price: masterPrice } }) => ({
          itemId,
          name,
          masterPrice,
          price: '',
        }));
      },
    },
    part: {
      ...common,
      addText: text('Add part'),
      openCsv: csv('custom_part_pricing', text('Custom part pricing upload')),
      load: async (page, query) => {
        const response = query
          ? customers.getCustomerParts(garage_id, customer_id, query, page)
          : customers.getCustomerPartPrice(customer_id, garage_id, page);
        return toRows(await response, query, ({ part_response: { part_id, part_display_name: name, mrp: masterPrice } }) => ({
          itemId: part_id,
          name,
          masterPrice,
        }));
      },
      save: (rows) => customers.partCustomerPriceRequest(rows.map((row) => ({ ...agreement(row), part_id: row.itemId }))),
      remove: (id) => customers.deleteCustomParts(id),
      pick: async (rows) => {
        const already_selected = rows.map(({ itemId: part_id, name: part_display_name }) => ({
          ...inCart,
          part: { part_id, part_display_name },
        }));
        const picked = await dialogs.open(partPicker, { already_selected, customerId: customer_id, part_recommendation: false });
        return picked?.cart.map(({ part: { part_id: itemId, part_display_name: name, mrp, list_price, price = '' } }) => ({
          itemId,
          name,
          price,
          masterPrice: list_price ?? mrp,
          former: price,
        }));
      },
    },
  };
}
