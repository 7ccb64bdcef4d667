import { vi } from 'vitest';
import type { Garage } from '#core/session/records';

/** Mocks Angular and the backend, to test the services alone. Import the services after this file, with `await import(…)`. */
vi.mock('@angular/core', () => ({
  Injectable: () => (type: unknown) => type,
  inject: (type: new () => unknown) => {
    if (type.name === 'HttpService') return { request, silent: request, revisionOf: () => state.now };
    if (type.name === 'UtilService') return { confirm };
    return type.name === 'StorageService' ? { get: (key: string) => session[key] } : new type();
  },
}));
vi.mock('#core/backend/http', () => ({ HttpService: class HttpService {} }));
vi.mock('#core/screen/focus', () => ({}));
vi.mock('#core/messages/util', () => ({ UtilService: class UtilService {} }));
vi.mock('#core/session/session', () => ({ StorageService: class StorageService {} }));

export const garage: Garage = { garage_id: 3, garage_name: 'Ours', type: 'CAR', time_zone: 'Asia/Kolkata' };
const sessionItems = new Map<string, string>();
vi.stubGlobal('sessionStorage', {
  getItem: (key: string) => sessionItems.get(key) ?? null,
  setItem: (key: string, value: string) => sessionItems.set(key, value),
  removeItem: (key: string) => sessionItems.delete(key),
});
const session: Record<string, unknown> = {
  GARAGE_INFO: garage,
  GARAGE_USER_INFO: { user_id: 7, display_name: 'Asha' },
  SYSTEM_COUNTRY: { country_code: 'IN' },
};
/** The result of `revisionOf`. A new value means that the app has changed something. */
export const state = { now: '' };
/** Receives the method, URL and body of each request. */
export const request = vi.fn<(verb: string, address: string, body?: unknown) => Promise<unknown>>();
/** Returns the user's answer to a question. */
export const confirm = vi.fn<(header: string) => Promise<boolean>>();
