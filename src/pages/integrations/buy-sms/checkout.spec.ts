import { beforeEach, expect, it, vi } from 'vitest';
import { settings } from '#core/backend/settings';
import { goToCheckout } from './checkout';

const purchase = { reference: 'vm-1', price: 'price_1', quantity: 5000 };
const assign = vi.fn();
const redirectToCheckout = vi.fn(() => Promise.resolve({ error: { message: 'No such price' } }));
const Stripe = vi.fn(() => ({ redirectToCheckout }));

beforeEach(() => {
  vi.stubGlobal('location', { origin: 'https://app.example', assign });
  vi.stubGlobal('window', { Stripe });
  Object.assign(settings, { BASE_URL: 'https://api.example/', TEST_BACKEND_URL: '', CHECKOUT_KEY: '', CHECKOUT_TEST_KEY: '' });
});

it('opens the checkout of the local service if there is no key', async () => {
  await goToCheckout(purchase);
  expect(assign).toHaveBeenCalledWith('https://api.example/outside/checkout/vm-1');
  expect(Stripe).not.toHaveBeenCalled();
});

it.each([
  ['', 'live'],
  ['https://other.example', 'live'],
  ['https://api.example', 'test'],
])('if the address of the test backend is "%s", uses the %s key', async (TEST_BACKEND_URL, key) => {
  Object.assign(settings, { TEST_BACKEND_URL, CHECKOUT_KEY: 'live', CHECKOUT_TEST_KEY: 'test' });
  await expect(goToCheckout(purchase)).rejects.toThrow('No such price');
  expect(Stripe).toHaveBeenLastCalledWith(key);
  expect(redirectToCheckout).toHaveBeenLastCalledWith({
    lineItems: [{ price: 'price_1', quantity: 5000 }],
    clientReferenceId: 'vm-1',
    mode: 'payment',
    successUrl: 'https://app.example/?payment=success',
    cancelUrl: 'https://app.example/?payment=cancelled',
  });
});
