import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import encodeQR from 'qr';
import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import { page, type Requests } from './engine/answers';
import { add, change, find, type Call } from './engine/call';
import { Refusal, UntranslatedRefusal } from './engine/errors';
import { search } from './engine/search';
import { defineRecord, number, texts } from './engine/records';
import { zip } from './engine/zip';
import { keepFile, findFile, type NamedFile } from './files';
import { storedProperty } from './garage-properties';

const QrBatch = defineRecord('batch of QR codes', 'qr_id', {}, { count: number, ...texts('directory zip_url') });
const [DEFAULT_COUNT, MAX_COUNT] = [100, 1000];

function requestBatch(call: Call) {
  const count = Number(call.query['count'] ?? DEFAULT_COUNT);
  if (!Number.isInteger(count) || count < 1 || count > MAX_COUNT) throw new UntranslatedRefusal(`A batch has 1 to ${MAX_COUNT} codes`);
  const batch = add(call, QrBatch, { count });
  change(call, QrBatch, batch, { directory: `qr/${batch.qr_id}/` });
}

/** In bytes. Limited because every image of a batch contains the whole logo. */
const MAX_LOGO_BYTES = 70_000;

function logoOf(call: Call): Omit<NamedFile, 'name'> {
  const address = storedProperty(call, GARAGE_PROPERTY_NAMES.secondary_logo)?.property_value;
  const customLogo = address ? findFile(call, address) : undefined;
  if (customLogo && customLogo.bytes.length > MAX_LOGO_BYTES)
    throw new Refusal('The logo is too large for the codes. Please choose a smaller one.');
  return customLogo ?? { type: 'image/svg+xml', bytes: readFileSync(new URL('../src/assets/logo.svg', import.meta.url)) };
}

/** A QR code as SVG, which stays sharp in any size. The logo covers part of it, so it has the strongest error correction. */
const pictureOf = (code: string, { type, bytes }: Omit<NamedFile, 'name'>) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100" width="400" height="400"><rect width="100" height="100" fill="#fff"/>\
${encodeQR(code, 'svg', { ecc: 'high', border: 4 })}<rect x="39" y="39" width="22" height="22" rx="3" fill="#fff"/>\
<image x="41" y="41" width="18" height="18" href="data:${type};base64,${bytes.toString('base64')}"/></svg>`;

/** Creates the QR codes as a ZIP of images, for a printer of stickers. If the batch exists already, it stays unchanged. */
function prepareBatch(call: Call) {
  const batch = find(call, QrBatch, call.query['id']);
  if (batch.zip_url) return;
  const logo = logoOf(call);
  const codes = Array.from({ length: batch.count! }, () => randomUUID());
  const pictures = codes.map((code) => ({ name: `${code}.svg`, bytes: Buffer.from(pictureOf(code, logo)) }));
  change(call, QrBatch, batch, { zip_url: keepFile(call, `qr-codes-${randomUUID()}.zip`, 'application/zip', zip(pictures)) });
}

export const qrBatches: Requests = {
  'POST customer/qr_code/bulk': requestBatch,
  'GET customer/qr_code/requests': page('content', search(QrBatch)),
  'GET analytics/zip/invoice/qr/:g': prepareBatch,
};
