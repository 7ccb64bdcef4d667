import type { ItemType } from '#backend/value-types';
import { findingText } from '#rules/inspections/checkpoint-options';
import { proposedTotal } from '#rules/inspections/proposed-total';
import { addedTaxNote } from '#rules/tax/added-tax';
import { roundToSum, formatAmount, formatExact, printedRate } from '#rules/money/rounding';
import { change, garageOf, type Call } from './engine/call';
import { keepDocument, renewDocument } from './files';
import { ratesIncludeTax } from './garage-properties';
import { type Language, languageOf } from './language';
import type { Notes, Sums } from './pdf/notes';
import type { Block } from './pdf/pdf';
import type { Pictures } from './pdf/pictures';
import type { Section } from './pdf/table';
import { columns, letterhead, notes, sums } from './printed';
import { Inspection } from './records/inspections';

/** A checkpoint with the result and the items proposed for it. */
export interface Finding {
  task_desc?: string;
  value?: string;
  garage_note?: string;
  customer_note?: string;
  /** Addresses of pictures, separated by commas. */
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
interface Findings {
  group_name?: string;
  tasks: Finding[];
}

/** The pictures that were taken at the checkpoints. */
export function picturesOf(tasks: Pick<Finding, 'task_desc' | 'image_url'>[]): Pictures[] {
  const pictures = tasks.flatMap(({ task_desc: caption = '', image_url = '' }) =>
    image_url
      .split(',')
      .filter(Boolean)
      .map((address) => ({ caption, address })),
  );
  return pictures.length ? [{ pictures }] : [];
}

function checkpointBlocks({ t }: Language, { group_name = '', tasks }: Findings): Block[] {
  const notesOf = ({ garage_note, customer_note }: Finding) => [garage_note, customer_note].filter(Boolean).join('\n');
  const hasNotes = tasks.some(notesOf);
  const table = {
    name: group_name,
    columns: columns([t('Checkpoint'), t('Finding'), ...(hasNotes ? [t('Note')] : [])], []),
    rows: tasks.map((task) => {
      const { task_desc = '', value = '' } = task;
      return [task_desc, findingText(value, t), ...(hasNotes ? [notesOf(task)] : [])];
    }),
  };
  return [table, ...picturesOf(tasks)];
}

function taxNote(call: Call, tasks: Finding[]): Notes[] {
  const types = tasks.flatMap(({ inspection_task_item_map = [] }) =>
    inspection_task_item_map.map(({ item_type }) => item_type as ItemType),
  );
  const note = garageOf(call).is_tax_applicable && addedTaxNote(types, ratesIncludeTax(call));
  return note ? [notes(call, [['', languageOf(call).t(note)]])] : [];
}

/**
 * The services and parts that the customer approves or rejects. The rounded amounts add up to the total, which is missing if an item has no
 * price.
 */
function proposalBlocks(call: Call, tasks: Finding[]): (Section | Sums)[] {
  const { t } = languageOf(call);
  const items = tasks.flatMap(({ task_desc = '', inspection_task_item_map = [] }) =>
    inspection_task_item_map.map(({ item_name = '', quantity = 0, estimated_cost: cost, is_approved, rejection_id, reason }) => {
      const isRejected = !is_approved && !!(rejection_id ?? reason);
      const answer = is_approved ? t('Approved') : isRejected ? t('Rejected') : '';
      return { item_name, task_desc, quantity, cost, isRejected, answer };
    }),
  );
  if (!items.length) return [];
  const total = proposedTotal(items);
  const exactAmounts = items.map(({ quantity, cost = 0, isRejected }) => (isRejected ? 0 : quantity * cost));
  const amounts = roundToSum(total ?? exactAmounts.reduce((sum, amount) => sum + amount, 0), exactAmounts);
  const hasAnswers = items.some(({ answer }) => answer);
  const texts = [t('Service or part'), t('For'), ...(hasAnswers ? [t('Answer')] : [])];
  return [
    {
      name: t('Proposed'),
      columns: columns(texts, [t('Qty'), t('Price'), t('Amount')]),
      rows: items.map(({ item_name, task_desc, quantity, cost, isRejected, answer }, index) => [
        item_name,
        task_desc,
        ...(hasAnswers ? [answer] : []),
        formatExact(quantity),
        cost === undefined ? '' : printedRate(cost),
        cost === undefined || isRejected ? '' : formatAmount(amounts[index]),
      ]),
    },
    ...(total === undefined ? [] : [sums(call, ['Total', total])]),
  ];
}

/**
 * Creates the document for the customer's decision. An existing document keeps its address, so that links that were sent earlier show the
 * current version.
 */
export function printInspection(call: Call, inspection: Inspection, groups: Findings[]): Inspection {
  const { created_at: date, customer_id, vehicle_id: user_car_id, odometer_reading, inspection_number, inspection_pdf } = inspection;
  const language = languageOf(call);
  const title = `${language.t('Inspection')} ${inspection_number}`;
  const findings = groups.flatMap(({ tasks }) => tasks);
  const lines = [
    letterhead(call, { date, customer_id, user_car_id, odometer_reading }),
    ...proposalBlocks(call, findings),
    ...taxNote(call, findings),
    ...groups.flatMap((group) => checkpointBlocks(language, group)),
  ];
  if (!inspection_pdf)
    return change(call, Inspection, inspection, { inspection_pdf: keepDocument(call, `inspection-${inspection_number}`, title, lines) });
  renewDocument(call, inspection_pdf, title, lines);
  return inspection;
}
