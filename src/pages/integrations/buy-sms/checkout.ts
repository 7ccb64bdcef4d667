import { loadScript } from '#core/screen/load-script';
import { settings } from '#core/backend/settings';

interface Purchase {
  /** Identifies the purchase in the backend. */
  reference: string;
  /** The payment provider's id for the price of one message. */
  price: string;
  quantity: number;
}
/** The payment provider's client for browsers. Its response arrives only if the checkout page couldn't be opened. */
interface Client {
  redirectToCheckout(purchase: object): Promise<{ error: { message?: string } }>;
}

function publishableKey(): string {
  const { BASE_URL, TEST_BACKEND_URL, CHECKOUT_KEY, CHECKOUT_TEST_KEY } = settings;
  return TEST_BACKEND_URL && BASE_URL.includes(TEST_BACKEND_URL) ? CHECKOUT_TEST_KEY : CHECKOUT_KEY;
}
const returnTo = (result: 'success' | 'cancelled') => `${settings.APP_URL || `${location.origin}/`}?payment=${result}`;

/** Loads the payment provider's script. Fails if it isn't available. */
export const prepareCheckout = async () => {
  if (publishableKey()) await loadScript(settings.CHECKOUT_SCRIPT_URL);
};

/** Leaves the app and opens the page for payments by card. */
export async function goToCheckout({ reference, price, quantity }: Purchase): Promise<void> {
  const key = publishableKey();
  if (!key) return location.assign(`${settings.BASE_URL}outside/checkout/${reference}`);
  const { Stripe } = window as unknown as { Stripe: (key: string) => Client };
  const { error } = await Stripe(key).redirectToCheckout({
    lineItems: [{ price, quantity }],
    clientReferenceId: reference,
    mode: 'payment',
    successUrl: returnTo('success'),
    cancelUrl: returnTo('cancelled'),
  });
  throw new Error(error.message);
}
