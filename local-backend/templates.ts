import { randomUUID } from 'node:crypto';
import type { Requests } from './engine/answers';
import { add, change, type Call } from './engine/call';
import { UntranslatedRefusal } from './engine/errors';
import { defineRecord, number, read, text } from './engine/records';
import { utcNow } from './engine/times';
import { keepFile, withPictures } from './files';
import { languageOf } from './language';
import { type Letterhead, type Look, PLAIN } from './pdf/letterhead';
import { WHITE } from './pdf/paper';
import { type Block, drawing, pdf } from './pdf/pdf';
import { letterhead, sums } from './printed';
import { itemTables } from './printed-items';

const NAVY: Look = { ink: WHITE, band: [18, 33, 58] };
const BLUE: Look = { ink: [21, 88, 176], band: [232, 240, 250] };

/** The designs that a garage can choose from. Each id belongs to one type of document. */
const TEMPLATES = [
  { vm_template_id: 1, name: 'INVOICE', number: '1', look: PLAIN },
  { vm_template_id: 2, name: 'INVOICE', number: '2', look: NAVY },
  { vm_template_id: 3, name: 'INVOICE', number: '3', look: BLUE },
  { vm_template_id: 4, name: 'ESTIMATE', number: '1', look: PLAIN },
  { vm_template_id: 5, name: 'ESTIMATE', number: '2', look: NAVY },
  { vm_template_id: 6, name: 'ESTIMATE', number: '3', look: BLUE },
];

const Choice = defineRecord('template choice', 'id', { name: text, vm_template_id: number });
const choiceOf = ({ store, garage_ids: [garage_id] }: Call, name: string) => store.all(Choice, { garage_id, name })[0];

/** The garage's template for a type of document, or the first one if it hasn't chosen any. */
function templateOf(call: Call, name: string) {
  const candidates = TEMPLATES.filter((item) => item.name === name);
  const id = choiceOf(call, name)?.vm_template_id;
  return candidates.find(({ vm_template_id }) => vm_template_id === id) ?? candidates[0];
}
/** The design of the garage's documents of this type: "invoice" or "estimate". */
export const lookOf = (call: Call, name: string): Look => templateOf(call, name.toUpperCase())?.look ?? PLAIN;

/** A short sample document with the garage's own letterhead. */
function sample(call: Call): Block[] {
  const { t, isFromRight } = languageOf(call);
  const price = (quantity: number, unit_price: number) => ({ quantity, unit_price });
  const lines = [
    { service_name: t('Service'), ...price(1, 1000) },
    { part_name: t('Part'), ...price(2, 125) },
  ];
  const { garage, logo, parties } = letterhead(call, { date: utcNow() });
  const sampleParties: Letterhead['parties'] = [
    [t('Customer'), 'A. Sample'],
    [t('Vehicle'), 'KA 01 AB 1234'],
  ];
  const head = { garage, logo, parties: [...sampleParties, ...parties], isFromRight };
  return withPictures(call.store, [head, ...itemTables(call, lines), sums(call, ['Total', 1250], [])]);
}

/**
 * The folder of a garage's samples. They contain its letterhead and can be read without sign-in, so the name must be impossible to guess.
 */
const SampleFolder = defineRecord('folder of samples', 'id', {}, { folder: text });
/** Returns the same folder each time, so that new samples replace the old ones. */
function folderOf(call: Call): string {
  const [existing] = call.store.all(SampleFolder, { garage_id: call.garage_ids[0] });
  return (existing ?? add(call, SampleFolder, { folder: randomUUID() })).folder!;
}

/** The templates with an image and a sample, which are created for each request. */
function templates(call: Call) {
  const folder = folderOf(call);
  return TEMPLATES.filter(({ name }) => name === call.query['name']).map(({ look, ...template }) => {
    const title = languageOf(call).t(template.name === 'INVOICE' ? 'Invoice' : 'Estimate');
    const file = `${folder}/template-${template.vm_template_id}`;
    const blocks = sample(call);
    return {
      ...template,
      image_url: keepFile(call, `${file}.svg`, 'image/svg+xml', drawing(title, blocks, look)),
      pdf: keepFile(call, `${file}.pdf`, 'application/pdf', pdf(title, blocks, look)),
    };
  });
}

function choose(call: Call): void {
  const { vm_template_id } = read({ name: text, vm_template_id: number }, call.body);
  const template = TEMPLATES.find((item) => item.vm_template_id === vm_template_id);
  if (!template) throw new UntranslatedRefusal('There is no such template');
  const { name } = template;
  const previous = choiceOf(call, name);
  if (previous) change(call, Choice, previous, { vm_template_id });
  else add(call, Choice, { name, vm_template_id });
}

export const documentTemplates: Requests = {
  'GET oms/vm/template': templates,
  'GET oms/template/custom': (call) => templateOf(call, call.query['name'] ?? '')?.vm_template_id ?? null,
  'POST oms/template/custom': choose,
};
