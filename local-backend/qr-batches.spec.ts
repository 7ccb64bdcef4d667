import { unzipSync } from 'fflate';
import decodeQR from 'qr/decode.js';
import { expect, test } from 'vitest';
import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import type { QrCodeRequest } from '#backend/vehicles';
import { startForTest } from './engine/testing';

const { app, ask, signIn } = startForTest();
const { headers } = await signIn('anita');

/** Reads the QR code in an image, whose middle is blank. */
function scan(svg: string): string {
  const size = Number(/viewBox="0 0 (\d+) \1" xmlns/.exec(svg)![1]);
  const [from, length] = /<rect x="(\d+)" y="\1" width="(\d+)"/
    .exec(svg)!
    .slice(1)
    .map((part) => (Number(part) * size) / 100);
  const isCovered = (at: number) => at + 1 > from! && at < from! + length!;
  const SCALE = 4;
  const width = size * SCALE;
  const data = new Uint8Array(width * width * 4).fill(255);
  let [x, y] = [0, 0];
  for (const [, move, right, down] of svg.matchAll(/([Mm])(-?\d+)[ ,]?(-?\d+)h1v1/g)) {
    [x, y] = move === 'M' ? [Number(right), Number(down)] : [x + Number(right), y + Number(down)];
    if (isCovered(x) && isCovered(y)) continue;
    for (let row = y * SCALE; row < (y + 1) * SCALE; row++)
      data.fill(0, (row * width + x * SCALE) * 4, (row * width + (x + 1) * SCALE) * 4);
  }
  return decodeQR({ width, height: width, data });
}

test('the QR codes of a batch can be scanned despite the logo', async () => {
  const logo = Buffer.from('\x89PNG logo', 'latin1').toString('base64');
  const upload = { extension: 'png', file_to_upload: logo, garage_id: 1 };
  const { body: property_value } = await ask('POST document/image/upload', upload, headers);
  const secondaryLogo = { property_name: GARAGE_PROPERTY_NAMES.secondary_logo, property_value };
  const bundle = async () => {
    await ask('POST customer/qr_code/bulk?garage_id=1&count=30', {}, headers);
    const latest = async () =>
      (await ask<{ content: QrCodeRequest[] }>('GET customer/qr_code/requests?garage_id=1&page=0', undefined, headers)).body.content[0]!;
    const { qr_id } = await latest();
    await ask(`GET analytics/zip/invoice/qr/1?dir=qr/${qr_id}&garageId=1&id=${qr_id}`, undefined, headers);
    const { rawPayload } = await app.inject({ url: new URL((await latest()).zip_url!).pathname, headers });
    return Object.entries(unzipSync(rawPayload)).map(([name, bytes]) => ({ name, svg: Buffer.from(bytes).toString() }));
  };
  expect((await bundle())[0]!.svg).toContain('data:image/svg+xml;base64,');
  await ask('POST customer/garage/1/property/v1', secondaryLogo, headers);
  const pictures = await bundle();
  expect(pictures).toHaveLength(30);
  for (const { name, svg } of pictures) {
    expect(svg).toContain(`data:image/png;base64,${logo}`);
    expect(`${scan(svg)}.svg`).toBe(name);
  }
});
