import { currencies } from '#rules/money/currency-signs';
import { round } from '#rules/money/rounding';
import { fromHeadOffice, changes, creates, deletes, list, open, type Requests } from './engine/answers';
import { add, type Call, change, checkName, find } from './engine/call';
import { Refusal } from './engine/errors';
import { where } from './engine/filters';
import { oldestFirst, search } from './engine/search';
import { flag, kind, listOf, number, read, record, text, texts, type RecordOf } from './engine/records';
import { countries, languages, timeZones } from './world';

const component = { tax_component_name: text, value: number, description: text };
export const taxCategory = kind('tax category', 'tax_category_id', { tax_name: text, hsn_or_sac: text, active: flag }, {}, ['tax_name']);
export const taxComponent = kind('tax component', 'tax_component_id', component, { tax_category_id: number }, [
  'tax_component_name',
  'value',
]);
type TaxComponent = RecordOf<typeof taxComponent>;
export const unit = kind('unit', 'unit_id', { unit_name: text });
export const warranty = kind('warranty', 'warranty_id', { warranty_description: text });
export const recommendation = kind('recommendation', 'recommendation_id', { text });
export const tag = kind('tag', 'tag_id', texts('tag_name tag_color tag_type tag_description'), {}, ['tag_name', 'tag_color']);

export function taxView(category: RecordOf<typeof taxCategory>, { store }: Pick<Call, 'store'>) {
  const tax_component_list = store.all(taxComponent, { tax_category_id: category.tax_category_id }).reverse();
  const sum = tax_component_list.reduce((total, { value = 0 }) => total + value, 0);
  // binary fractions would show 2.9, 4.81 and 1.1 as 8.809999999999999
  return { ...category, total_value: round(sum, 6), tax_component_list };
}

function createTaxCategory(call: Call) {
  const given = taxCategory.read(call.body);
  checkName(call, taxCategory, 'tax_name', given);
  const category = add(call, taxCategory, { active: true, ...given });
  const { tax_components = [] } = read({ tax_components: listOf(record(component)) }, call.body);
  for (const one of tax_components) addTaxComponent(call, category.tax_category_id, one);
  return taxView(category, call);
}

function changeTaxCategory(call: Call) {
  const [stored, given] = [find(call, taxCategory, call.params['id']), taxCategory.read(call.body)];
  checkName(call, taxCategory, 'tax_name', given, stored);
  return taxView(change(call, taxCategory, stored, given), call);
}

function addTaxComponent(call: Call, tax_category_id: number, given: Partial<TaxComponent>) {
  return add(call, taxComponent, { ...checked(given), tax_category_id });
}

function checked(component: Partial<TaxComponent>) {
  if ((component.value ?? 0) < 0) throw new Refusal('Tax Cannot be a negative quantity');
  return component;
}

const orderTags = (call: Call) => oldestFirst(search(tag))(call).filter(({ tag_type }) => tag_type !== 'CUSTOMER');

export const lists: Requests = {
  'GET country': open(({ query }) => {
    if (!query['country_code']) return countries;
    const found = countries.find(({ country_code }) => country_code === query['country_code']);
    if (!found) throw new Refusal('No such country', 404);
    return found;
  }),
  'GET currency/all': open(() => currencies),
  'GET language/all': open(() => languages),
  'GET time_zone': open(timeZones),

  'GET oms/tax_category': list(
    oldestFirst(
      search(taxCategory, {
        all: where(({ active }, all) => all === 'true' || active !== false),
      }),
    ),
    taxView,
  ),
  'POST oms/tax_category': createTaxCategory,
  'PUT oms/tax_category/:id': changeTaxCategory,
  'POST oms/tax_category/:id/component': (call) =>
    addTaxComponent(call, find(call, taxCategory, call.params['id']).tax_category_id, taxComponent.read(call.body)),
  'PUT oms/tax_category/:tax_category_id/component/:id': (call) =>
    change(call, taxComponent, find(call, taxComponent, call.params['id']), checked(taxComponent.read(call.body))),
  'DELETE oms/tax_category/component/:id': deletes(taxComponent),

  'GET oms/unit': list((call) => oldestFirst(search(unit))({ ...call, garage_ids: call.garage_ids.slice(0, 1) })),
  'GET oms/warranty': list(oldestFirst(search(warranty))),
  'GET oms/recommendation_master': list(oldestFirst(search(recommendation)), ({ text }) => text),

  // a deleted tag vanishes from orders, appointments and customers: they hold its id only
  'GET oms/tags/all': list(orderTags),
  'POST oms/tags': creates(tag),
  'PUT oms/tags/:id': changes(tag),
  'DELETE oms/tags/:id': deletes(tag),
  'GET oms/tags/dashboard/all': fromHeadOffice(list(orderTags)),
};
