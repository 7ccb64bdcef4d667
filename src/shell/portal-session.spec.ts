import { expect, it } from 'vitest';
import { readPortalSession } from './portal-session';

const session = { auth: { access_token: 'Bearer x', user_id: 7 }, garage: { garage_id: 3, garage_name: 'كراج <b>' }, user: { user_id: 7 } };
const encoded = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64');

it('reads a session with names in any script, even if it contains extra spaces or line breaks', () => {
  expect(readPortalSession(encoded(session).replace(/(.{9})/g, '$1 \n'))).toEqual(session);
});

it.each([
  ['%%%'],
  ['bm8ganNvbg=='],
  [encoded(null)],
  [encoded({ ...session, auth: {} })],
  [encoded({ ...session, garage: undefined })],
  [encoded({ ...session, user: { user_id: 7, roles: ['GARAGE_OWNER'] } })],
])('rejects %s', (text) => expect(readPortalSession(text)).toBeUndefined());
