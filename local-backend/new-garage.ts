import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import { genericParts, genericServices } from './catalogue';
import type { Garage } from './engine/accounts';
import { add, type Call } from './engine/call';
import { setProperty, switchOn } from './garage-properties';
import { createChecklist } from './inspections';
import { ExpenseHead } from './ledgers';
import { Recommendation, Tag, TaxCategory, TaxComponent, Unit, Warranty } from './lists';
import { wordsFor } from './new-garage-words';
import { CancelReason, SubStatus } from './orders';
import { PackageType } from './packages';
import { PaymentMethod } from './payments';
import { Part, Service } from './records/catalogue';
import { standardTaxes } from './standard-taxes';

const METHODS = ['CASH', 'DEBIT_CARD', 'CREDIT_CARD', 'CHEQUE', 'BANK_TRANSFER'];
const UNITS = ['Piece', 'Set', 'Litre', 'Kilogram', 'Metre'];
const EXPENSE_HEADS = ['PART PURCHASE', 'RENT', 'SALARY', 'ELECTRICITY', 'TEA AND SNACKS'];
const CANCEL_REASONS = ['Customer changed the plan', 'Estimate too high', 'Part not available', 'Created by mistake'];
/** Texts that orders offer as recommendations to the customer. */
const RECOMMENDATIONS = [
  'Change the brake pads within 5,000 km',
  'Rotate the tyres at the next visit',
  'Have the battery tested before winter',
];
const TAGS = [
  ['Walk-in', '#1B5E20', 'ORDER'],
  ['Fleet', '#006064', 'ORDER'],
  ['Insurance', '#4A148C', 'ORDER'],
  ['Regular', '#304FFE', 'CUSTOMER'],
] as const;
const SUB_STATUSES = [
  ['Waiting for parts', '#8A4B00'],
  ['Waiting for approval', '#6A3FC8'],
  ['Test drive', '#00708A'],
] as const;

interface Checkpoint {
  task_desc: string;
  data_type: string;
  options?: string;
}
const task = (task_desc: string): Checkpoint => ({ task_desc, data_type: 'color' });
const CHECKLISTS: { type: string; check_list_type_enum?: string; groups: { group_name: string; tasks?: Checkpoint[] }[] }[] = [
  {
    type: 'General health check',
    check_list_type_enum: 'HEALTH_CARD',
    groups: [
      { group_name: 'Engine', tasks: ['Engine oil', 'Coolant', 'Air filter', 'Belts'].map(task) },
      { group_name: 'Brakes and tyres', tasks: ['Brake pads', 'Brake fluid', 'Tyre tread', 'Tyre pressure'].map(task) },
    ],
  },
  {
    type: 'Delivery check',
    check_list_type_enum: 'CHECK_OUT',
    groups: [{ group_name: 'Before handing over', tasks: ['Vehicle washed', 'Old parts shown', 'Test drive done'].map(task) }],
  },
  {
    type: 'Multi-point inspection',
    check_list_type_enum: 'INSPECTION',
    groups: [
      { group_name: 'Outside', tasks: ['Headlamps', 'Windscreen', 'Wipers', 'Body'].map(task) },
      { group_name: 'Under the vehicle', tasks: ['Suspension', 'Steering', 'Exhaust', 'Leaks'].map(task) },
      {
        group_name: 'Wear',
        tasks: [
          ...['Front brake pads', 'Rear brake pads'].map(task),
          { task_desc: 'Tyre tread', data_type: 'text' },
          { task_desc: 'Battery', data_type: 'options', options: 'Good,Weak,Dead' },
        ],
      },
    ],
  },
  // contains the garage's own fields of an order
  { type: 'ORDER', groups: [{ group_name: 'ORDER' }] },
];

/** Creates the lists that every garage starts with, in its language, so that none of its pages is empty. */
export function createDefaultLists(call: Call, garage: Garage): void {
  const { garage_id, country_code = '' } = garage;
  const translate = wordsFor(garage);
  for (const [tax_name, components] of standardTaxes(country_code, translate)) {
    const { tax_category_id } = add(call, TaxCategory, { tax_name, active: true });
    for (const [tax_component_name, value] of components) add(call, TaxComponent, { tax_component_name, value, tax_category_id });
  }
  const [cash] = METHODS.map((method_name) => add(call, PaymentMethod, { method_name, active: true, generic: true }));
  setProperty(call, { property_name: GARAGE_PROPERTY_NAMES.default_payment_method_id, property_value: String(cash!.method_id) });
  // promises delivery at the same time on the next day, so never at night
  setProperty(call, { property_name: GARAGE_PROPERTY_NAMES.default_delivery_time_hour, property_value: '24' });
  for (const text of RECOMMENDATIONS) add(call, Recommendation, { text: translate(text) });
  switchOn(call.store, garage_id);
  for (const unit_name of UNITS) add(call, Unit, { unit_name: translate(unit_name) });
  for (const months of [3, 6, 12]) add(call, Warranty, { warranty_description: translate(`${months} months on parts and labour`) });
  for (const head of EXPENSE_HEADS) add(call, ExpenseHead, { expense_head_name: translate(head), generic: true });
  for (const reason of CANCEL_REASONS) add(call, CancelReason, { reason: translate(reason) });
  for (const type of ['Periodic service', 'Repair'])
    add(call, PackageType, { category_name: translate(type), active: true, default: true });
  for (const [tag_name, tag_color, tag_type] of TAGS) add(call, Tag, { tag_name: translate(tag_name), tag_color, tag_type });
  SUB_STATUSES.forEach(([name, color], index) =>
    add(call, SubStatus, { name: translate(name), color, sequence_number: index + 1, status: true }),
  );
  for (const { type, groups, ...checklist } of CHECKLISTS)
    createChecklist(call, {
      ...checklist,
      type: translate(type),
      groups: groups.map(({ group_name, tasks = [] }) => ({
        group_name: translate(group_name),
        tasks: tasks.map((checkpoint) => ({
          ...checkpoint,
          task_desc: translate(checkpoint.task_desc),
          options: checkpoint.options && translate(checkpoint.options),
        })),
      })),
    });
}

/** Adds common services and parts, so that the garage can create its first order. They have no prices, because each garage sets its own. */
export function addCommonItems(call: Call, garage: Garage): void {
  const translate = wordsFor(garage);
  const tax_category_id = call.store.all(TaxCategory, { garage_id: call.garage_ids[0] }).at(-1)?.tax_category_id;
  // reversed, because lists show the latest record first
  const common = { tax_category_id, is_generic: true, active: true };
  for (const { service_name } of genericServices.toReversed()) add(call, Service, { service_name: translate(service_name), ...common });
  for (const { part_name } of genericParts.toReversed())
    add(call, Part, { type: 'PART', part_name: translate(part_name), unit: translate('Piece'), ...common });
}
