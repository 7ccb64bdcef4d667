import type { APIRequestContext, BrowserContext, Page } from '@playwright/test';
import { people, type Person } from '../../local-backend/sample/people';
import type { AuthInfo, Country, Currency, Garage, GarageUser, Language } from '#core/session/records';

export const phoneCode = ({ country_phone_code = '91' }: Person) => country_phone_code;

/** The latest one-time code that was sent to this person. */
export async function lastCode(request: APIRequestContext, { mobile_number }: Person): Promise<string> {
  // newest first
  const outbox = (await (await request.get('/api/_test/outbox')).json()) as { type: string; to: string; data: string }[];
  const message = outbox.find(({ type, to }) => type === 'CODE' && to === mobile_number);
  if (!message) throw new Error(`No code was sent to ${mobile_number}`);
  return message.data;
}

/** Signs in through the API. The returned function sends requests as this user. */
async function signInThroughApi({ request }: BrowserContext, person: Person) {
  let headers = {};
  let origin = '';
  const send = async <T>(method: 'GET' | 'POST' | 'PUT', path: string, data?: object) => {
    const response = await request.fetch(`/api/${path}`, { method, data, headers });
    if (!response.ok()) throw new Error(`${method} ${path}: ${await response.text()}`);
    ({ origin } = new URL(response.url()));
    return (await response.json()) as T;
  };

  const { mobile_number } = person;
  const number = { mobile_number, country_phone_code: phoneCode(person) };
  await send('POST', 'auth/g/otp', { ...number, user_type: 'GARAGE_OWNER' });
  const signedIn = await send<AuthInfo>('POST', `auth/g/otp/${mobile_number}`, { ...number, otp: await lastCode(request, person) });
  const auth = { ...signedIn, access_token: `Bearer ${signedIn.access_token}`, phone: mobile_number };
  headers = { authorization: auth.access_token };
  return { auth, origin, send };
}

/** Registers a garage through the API. */
export async function registerGarage(context: BrowserContext, garage_name: string, owner: Person): Promise<void> {
  const { auth, send } = await signInThroughApi(context, owner);
  const garage = { uuid: garage_name, garage_name, country_code: 'IN', currency_code: 'INR', time_zone: 'Asia/Kolkata' };
  const { garage_id } = await send<Garage>('POST', 'customer/garage/', garage);
  const { user_id } = auth;
  await send('POST', 'user_token/sign_up', { garage_id, user_id, user_type: 'GARAGE_OWNER' });
  const { display_name } = owner;
  await send('PUT', 'customer/garage/user/update', { user_id, garage_id, first_name: display_name, display_name });
}

/** Signs in through the API. Pages that are opened in this context afterwards find the session in the browser's storage. */
export async function storeSession(
  context: BrowserContext,
  person: Person = people.anita,
  language_code: Language['language_code'] = 'en',
): Promise<void> {
  const { auth, origin, send } = await signInThroughApi(context, person);
  const [user, currencies, languages] = await Promise.all([
    send<GarageUser>('GET', `customer/garage/user?user_id=${auth.user_id}`),
    send<Currency[]>('GET', 'currency/all'),
    send<Language[]>('GET', 'language/all'),
  ]);
  const garage = await send<Garage>('GET', `customer/garage/${String(user.garage_id).split(',')[0]}`);
  const session = {
    AUTH_INFO: auth,
    GARAGE_USER_INFO: user,
    GARAGE_INFO: garage,
    SYSTEM_COUNTRY: await send<Country>('GET', `country?country_code=${garage.country_code}`),
    SYSTEM_CURRENCY: currencies.find((currency) => currency.currency_code === garage.currency_code),
    SYSTEM_LANGUAGE: languages.find((language) => language.language_code === language_code),
  };
  const localStorage = Object.entries(session).map(([key, value]) => ({ name: `vm.${key}`, value: JSON.stringify(value) }));
  await context.setStorageState({ cookies: await context.cookies(), origins: [{ origin, localStorage }] });
}

/** Opens a page with the parameters that another page would pass to it. Back leads to the page that was open before. */
export async function openWith(page: Page, address: string, params: object): Promise<void> {
  // any file of the same origin can prepare the history entry, so that the app starts only once
  await page.goto('/assets/logo.svg');
  await page.evaluate(([url, state]) => history.replaceState({ navigationId: 1, ɵrouterPageId: 1, ...state }, '', url), [
    address,
    params,
  ] as const);
  await page.reload();
}
