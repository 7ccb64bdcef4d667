import '@angular/compiler';
import { Injector } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { OpenerService } from '#core/backend/opener';
import { UtilService } from '#core/messages/util';
import { CustomerService } from '#backend/customer.service';
import { ContactService } from './contact.service';

const openLink = vi.hoisted(() => vi.fn());
vi.mock('#core/screen/device', async (original) => ({ ...(await original<object>()), openLink }));
vi.mock('#core/screen/focus', () => ({ rememberFocus: () => () => undefined }));

const logAction = vi.fn(() => Promise.resolve());
const injector = Injector.create({
  providers: [
    { provide: ContactService, useFactory: () => new ContactService() },
    { provide: CustomerService, useValue: { logAction } },
    { provide: OpenerService, useValue: {} },
    { provide: UtilService, useValue: { showActionModel: () => Promise.resolve('') } },
  ],
});
const subject = { type: 'CUSTOMER', type_id: 7 } as const;

it.each(['call', 'sms'] as const)('opens and logs a %s only if there is a number', async (action) => {
  const contact = injector.get(ContactService);
  await contact[action]('', subject);
  expect([openLink, logAction].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  await contact[action]('919800000000', subject);
  expect([openLink, logAction].map(({ mock }) => mock.calls.length)).toEqual([1, 1]);
  vi.clearAllMocks();
});
