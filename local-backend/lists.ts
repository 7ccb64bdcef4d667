import type * as app from '#backend/lists';
import { currencies } from '#rules/money/currency-list';
import { round } from '#rules/money/rounding';
import { fromHeadOffice, changes, creates, deletes, list, open, type Requests } from './engine/answers';
import { add, type Call, change, checkName, find } from './engine/call';
import { Refusal, UntranslatedRefusal } from './engine/errors';
import { where } from './engine/filters';
import { oldestFirst, search } from './engine/search';
import { flag, defineRecord, listOf, number, read, record, text, texts, type RecordOf, type StoresAll } from './engine/records';
import { countries, languages, timeZones } from './reference-data';

const component = { tax_component_name: text, value: number, description: text };
export const TaxCategory = defineRecord('tax category', 'tax_category_id', { tax_name: text, hsn_or_sac: text, active: flag }, {}, [
  'tax_name',
]);
export const TaxComponent = defineRecord('tax component', 'tax_component_id', component, { tax_category_id: number }, [
  'tax_component_name',
  'value',
]);
type TaxComponent = RecordOf<typeof TaxComponent>;
export const Unit = defineRecord('unit', 'unit_id', { unit_name: text });
export const Warranty = defineRecord('warranty', 'warranty_id', { warranty_description: text });
export const Recommendation = defineRecord('recommendation', 'recommendation_id', { text });
export const Tag = defineRecord('tag', 'tag_id', texts('tag_name tag_color tag_type tag_description'), {}, [
  'tag_name',
  'tag_color',
]) satisfies StoresAll<app.GarageTag>;

export function taxView(category: RecordOf<typeof TaxCategory>, { store }: Pick<Call, 'store'>) {
  const tax_component_list = store.all(TaxComponent, { tax_category_id: category.tax_category_id }).reverse();
  const sum = tax_component_list.reduce((total, { value = 0 }) => total + value, 0);
  // without rounding, the sum of 2.9, 4.81 and 1.1 would be 8.809999999999999
  return { ...category, total_value: round(sum, 6), tax_component_list };
}

function createTaxCategory(call: Call) {
  const input = TaxCategory.read(call.body);
  checkName(call, TaxCategory, 'tax_name', input);
  const category = add(call, TaxCategory, { active: true, ...input });
  const { tax_components = [] } = read({ tax_components: listOf(record(component)) }, call.body);
  for (const taxComponent of tax_components) addTaxComponent(call, category.tax_category_id, taxComponent);
  return taxView(category, call);
}

function changeTaxCategory(call: Call) {
  const [stored, input] = [find(call, TaxCategory, call.params['id']), TaxCategory.read(call.body)];
  checkName(call, TaxCategory, 'tax_name', input, stored);
  return taxView(change(call, TaxCategory, stored, input), call);
}

function addTaxComponent(call: Call, tax_category_id: number, input: Partial<TaxComponent>) {
  return add(call, TaxComponent, { ...checkComponent(input), tax_category_id });
}

function checkComponent(component: Partial<TaxComponent>) {
  if ((component.value ?? 0) < 0) throw new Refusal('Tax Cannot be a negative quantity');
  return component;
}

const orderTags = (call: Call) => oldestFirst(search(Tag))(call).filter(({ tag_type }) => tag_type !== 'CUSTOMER');

export const lists: Requests = {
  'GET country': open(({ query }) => {
    if (!query['country_code']) return countries;
    const found = countries.find(({ country_code }) => country_code === query['country_code']);
    if (!found) throw new UntranslatedRefusal('No such country', 404);
    return found;
  }),
  'GET currency/all': open(() => currencies),
  'GET language/all': open(() => languages),
  'GET time_zone': open(timeZones),

  'GET oms/tax_category': list(
    oldestFirst(
      search(TaxCategory, {
        all: where(({ active }, all) => all === 'true' || active !== false),
      }),
    ),
    taxView,
  ),
  'POST oms/tax_category': createTaxCategory,
  'PUT oms/tax_category/:id': changeTaxCategory,
  'POST oms/tax_category/:id/component': (call) =>
    addTaxComponent(call, find(call, TaxCategory, call.params['id']).tax_category_id, TaxComponent.read(call.body)),
  'PUT oms/tax_category/:tax_category_id/component/:id': (call) =>
    change(call, TaxComponent, find(call, TaxComponent, call.params['id']), checkComponent(TaxComponent.read(call.body))),
  'DELETE oms/tax_category/component/:id': deletes(TaxComponent),

  'GET oms/unit': list((call) => oldestFirst(search(Unit))({ ...call, garage_ids: call.garage_ids.slice(0, 1) })),
  'GET oms/warranty': list(oldestFirst(search(Warranty))),
  'GET oms/recommendation_master': list(oldestFirst(search(Recommendation)), ({ text }) => text),

  // orders, appointments and customers store only a tag's id, so a deleted tag disappears from them
  'GET oms/tags/all': list(orderTags),
  'POST oms/tags': creates(Tag),
  'PUT oms/tags/:id': changes(Tag),
  'DELETE oms/tags/:id': deletes(Tag),
  'GET oms/tags/dashboard/all': fromHeadOffice(list(orderTags)),
};
