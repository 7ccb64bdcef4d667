import type { Requests } from './engine/answers';
import { add, change, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { drawing, type Look, pdf, PLAIN } from './engine/pdf';
import { kind, number, read, text } from './engine/records';
import { keepFile } from './files';
import { columns } from './printed';

const NAVY: Look = { ink: [255, 255, 255], band: [18, 33, 58] };
const BLUE: Look = { ink: [21, 88, 176], band: [232, 240, 250] };

/** The looks that a garage can choose from. An id belongs to one kind of document. */
const TEMPLATES = [
  { vm_template_id: 1, name: 'INVOICE', number: '1', look: PLAIN },
  { vm_template_id: 2, name: 'INVOICE', number: '2', look: NAVY },
  { vm_template_id: 3, name: 'INVOICE', number: '3', look: BLUE },
  { vm_template_id: 4, name: 'ESTIMATE', number: '1', look: PLAIN },
  { vm_template_id: 5, name: 'ESTIMATE', number: '2', look: NAVY },
  { vm_template_id: 6, name: 'ESTIMATE', number: '3', look: BLUE },
];

const choice = kind('template choice', 'id', { name: text, vm_template_id: number });
const chosenBy = ({ store, garage_ids: [garage_id] }: Call, name: string) => store.all(choice, { garage_id, name })[0];

/** How the garage wants its documents of this name, "invoice" or "estimate", to look. */
export function lookOf(call: Call, name: string): Look {
  const id = chosenBy(call, name.toUpperCase())?.vm_template_id;
  return TEMPLATES.find(({ vm_template_id }) => vm_template_id === id)?.look ?? PLAIN;
}

const SAMPLE = ['Your garage', 'Customer A. Sample', 'Vehicle Sample car, KA 01 AB 1234'];
const SUMS: [name: string, amount: string][] = [
  ['Oil change', '1,000.00'],
  ['Oil filter', '250.00'],
  ['Total', '1,250.00'],
];

/** With a picture and a sample, both made when somebody looks. */
function templates(call: Call) {
  return TEMPLATES.filter(({ name }) => name === call.query['name']).map(({ look, ...template }) => {
    const title = template.name === 'INVOICE' ? 'Invoice' : 'Estimate';
    const file = `template-${template.vm_template_id}`;
    return {
      ...template,
      image_url: keepFile(call, `${file}.svg`, 'image/svg+xml', drawing(title, SAMPLE, SUMS, look)),
      pdf: keepFile(
        call,
        `${file}.pdf`,
        'application/pdf',
        pdf(title, [...SAMPLE, '', { columns: columns([''], ['']), rows: SUMS }], look),
      ),
    };
  });
}

function choose(call: Call): void {
  const { vm_template_id } = read({ name: text, vm_template_id: number }, call.body);
  const template = TEMPLATES.find((one) => one.vm_template_id === vm_template_id);
  if (!template) throw new Refusal('There is no such template');
  const { name } = template;
  const former = chosenBy(call, name);
  if (former) change(call, choice, former, { vm_template_id });
  else add(call, choice, { name, vm_template_id });
}

export const documentTemplates: Requests = {
  'GET oms/vm/template': templates,
  'GET oms/template/custom': (call) => chosenBy(call, call.query['name'] ?? '')?.vm_template_id ?? null,
  'POST oms/template/custom': choose,
};
