import { setImmediate } from 'node:timers/promises';
import { inflateSync } from 'node:zlib';
import type { InjectOptions } from 'fastify';
import { phoneDigits } from './records';
import { createServer, type Settings } from '../server';
import { people } from '../sample/people';
import { SMALL_SIZES } from '../sample/sizes';

type Person = keyof typeof people;

export interface Answer<T> {
  status: number;
  body: T;
  headers: Record<string, unknown>;
}

/** Starts the service, with data in memory by default, and returns functions to send requests as the app does. */
export function startForTest(sizes = SMALL_SIZES, dataFile = ':memory:', settings: Partial<Settings> = {}) {
  const app = createServer({ dataFile, appFolder: 'dist/none', forTests: true, print: () => undefined, sizes, ...settings });

  async function ask<T = Record<string, unknown>>(
    address: string,
    body?: unknown,
    headers: InjectOptions['headers'] = {},
  ): Promise<Answer<T>> {
    const [method, path] = address.split(' ');
    const response = await app.inject({
      method: method as 'GET',
      url: `/api/${path}`,
      headers: { 'content-type': 'application/json', ...headers },
      ...(body !== undefined && { payload: JSON.stringify(body) }),
    });
    // waits for files that are generated after the response
    await setImmediate();
    const json = String(response.headers['content-type']).startsWith('application/json');
    return { status: response.statusCode, headers: response.headers, body: (json ? response.json() : response.body) as T };
  }

  /** Signs in and returns the request headers. */
  async function signIn(person: Person | { mobile_number: string; country_phone_code?: string }, space = 'default') {
    const { mobile_number, country_phone_code = '91' }: { mobile_number: string; country_phone_code?: string } =
      typeof person === 'string' ? people[person] : person;
    const inSpace = { cookie: `test-space=${space}` };
    await ask('POST auth/g/otp', { mobile_number, country_phone_code }, inSpace);
    const outbox = await ask<{ to: string; data: string }[]>('GET _test/outbox', undefined, inSpace);
    // another test may be signing in at the same time
    const otp = outbox.body.find(({ to }) => to === phoneDigits(mobile_number))!.data;
    const { body } = await ask<{ access_token: string; created: boolean; user_id: number }>(
      `POST auth/g/otp/${mobile_number}`,
      { otp, country_phone_code },
      inSpace,
    );
    return { ...body, headers: { ...inSpace, authorization: `Bearer ${body.access_token}` } };
  }

  return { app, ask, signIn };
}

/** The drawing commands of a PDF file. */
export const drawnIn = (file: Buffer): string =>
  file
    .toString('latin1')
    .split(/stream\n/)
    .flatMap((part) => (part.startsWith('x') ? inflateSync(Buffer.from(part, 'latin1')).toString('latin1') : []))
    .join('\n');

/** The lines of text in a PDF file. Only Latin text can be read; other scripts use encodings of their fonts. */
export function linesOfPdf(file: Buffer): string[] {
  const lines: string[] = [];
  let previous = '';
  for (const [, position = '', texts = ''] of drawnIn(file).matchAll(/([\d.]+) Tm\n[^[]*\[(.*)\] TJ/g)) {
    const hex = Array.from(texts.matchAll(/<(.*?)>/g), ([, letters]) => letters).join('');
    const text = Buffer.from(hex, 'hex').toString('latin1');
    if (text.includes('\0')) continue;
    if (position === previous) lines.push(`${lines.pop()} ${text.replace(/^ /, '')}`);
    else lines.push(text);
    previous = position;
  }
  return lines;
}
