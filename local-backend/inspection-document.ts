import type { ItemType } from '#backend/words';
import { proposedTotal } from '#rules/inspections/proposed-total';
import { addedTaxNote } from '#rules/tax/added-tax';
import { addingUp, formatAmount, formatExact, printedRate } from '#rules/money/rounding';
import { totalName } from './documents';
import { change, garageOf, type Call } from './engine/call';
import type { Block } from './engine/pdf';
import type { Section } from './engine/pdf-table';
import { keepDocument, renewDocument } from './files';
import { ratesHoldTax } from './garage-properties';
import { columns, letterhead } from './printed';
import { inspection, type Inspection } from './records/inspections';

/** What was found at a checkpoint, and what is proposed for it. */
export interface Finding {
  task_desc?: string;
  value?: string;
  garage_note?: string;
  customer_note?: string;
  /** Addresses, joined by ",". */
  image_url?: string;
  inspection_task_item_map?: {
    item_type?: string;
    item_name?: string;
    quantity?: number;
    estimated_cost?: number;
    is_approved?: boolean;
    rejection_id?: number;
    reason?: string;
  }[];
}
export interface Findings {
  group_name?: string;
  tasks: Finding[];
}

const LIGHTS = new Map([
  ['green', 'Green'],
  ['yellow', 'Yellow'],
  ['red', 'Red'],
]);

function checked({ group_name = '', tasks }: Findings): Block[] {
  const notesOf = ({ garage_note, customer_note }: Finding) => [garage_note, customer_note].filter(Boolean).join('\n');
  const pictures = tasks.flatMap(({ task_desc: caption = '', image_url = '' }) =>
    image_url
      .split(',')
      .filter(Boolean)
      .map((address) => ({ caption, address })),
  );
  const hasNotes = tasks.some(notesOf);
  const table = {
    name: group_name,
    columns: columns(['Checkpoint', 'Finding', ...(hasNotes ? ['Note'] : [])], []),
    rows: tasks.map((task) => {
      const { task_desc = '', value = '' } = task;
      return [task_desc, LIGHTS.get(value) ?? value, ...(hasNotes ? [notesOf(task)] : [])];
    }),
  };
  return pictures.length ? [table, { pictures }] : [table];
}

function taxNote(call: Call, tasks: Finding[]): string[] {
  const types = tasks.flatMap(({ inspection_task_item_map = [] }) =>
    inspection_task_item_map.map(({ item_type }) => item_type as ItemType),
  );
  const note = garageOf(call).is_tax_applicable && addedTaxNote(types, ratesHoldTax(call));
  return note ? [note] : [];
}

/** What the customer decides on. The amounts add up to the total, which is missing as long as something has no price. */
function proposed(call: Call, tasks: Finding[]): Section[] {
  const items = tasks.flatMap(({ task_desc = '', inspection_task_item_map = [] }) =>
    inspection_task_item_map.map(({ item_name = '', quantity = 0, estimated_cost: cost, is_approved, rejection_id, reason }) => {
      const isRejected = !is_approved && !!(rejection_id ?? reason);
      const answer = is_approved ? 'Approved' : isRejected ? 'Rejected' : '';
      return { item_name, task_desc, quantity, cost, isRejected, answer };
    }),
  );
  if (!items.length) return [];
  const total = proposedTotal(items);
  const exact = items.map(({ quantity, cost = 0, isRejected }) => (isRejected ? 0 : quantity * cost));
  const amounts = addingUp(total ?? exact.reduce((sum, amount) => sum + amount, 0), exact);
  const hasAnswers = items.some(({ answer }) => answer);
  const texts = ['Service or part', 'For', ...(hasAnswers ? ['Answer'] : [])];
  return [
    {
      name: 'Proposed',
      columns: columns(texts, ['Qty', 'Price', 'Amount']),
      rows: items.map(({ item_name, task_desc, quantity, cost, isRejected, answer }, index) => [
        item_name,
        task_desc,
        ...(hasAnswers ? [answer] : []),
        formatExact(quantity),
        cost === undefined ? '' : printedRate(cost),
        cost === undefined || isRejected ? '' : formatAmount(amounts[index]),
      ]),
      ...(total !== undefined && { total: [totalName(call), ...texts.slice(1).map(() => ''), '', '', formatAmount(total)] }),
    },
  ];
}

/** Prints what the customer decides on. Once there is a document, it is drawn anew where it lies: a link that was sent before shows this. */
export function printInspection(call: Call, one: Inspection, groups: Findings[]): Inspection {
  const { created_at: date, customer_id, vehicle_id: user_car_id, inspection_number, inspection_pdf } = one;
  const title = `Inspection ${inspection_number}`;
  const found = groups.flatMap(({ tasks }) => tasks);
  const lines = [
    ...letterhead(call, { date, customer_id, user_car_id }),
    ...proposed(call, found),
    ...taxNote(call, found),
    ...groups.flatMap(checked),
  ];
  if (!inspection_pdf)
    return change(call, inspection, one, { inspection_pdf: keepDocument(call, `inspection-${inspection_number}`, title, lines) });
  renewDocument(call, inspection_pdf, title, lines);
  return one;
}
