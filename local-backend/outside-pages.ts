import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { formatAmount } from '#rules/money/rounding';
import { Garage } from './engine/accounts';
import { escaped } from './engine/markup';
import type { Store } from './engine/store';
import { answerConsent, type Consent, consentOf, PROVIDERS } from './integrations';
import { payPurchase, purchaseOf } from './message-credits';

const STYLE = `
  body { margin: 0; padding: 0 16px; background: #f4f5f7; font: 17px/1.5 system-ui, sans-serif; color: #13213a; }
  main { box-sizing: border-box; max-width: 480px; margin: 48px auto; padding: 24px; border: 1px solid #d9dde4; border-radius: 8px; background: #fff; }
  h1 { margin: 0 0 8px; font-size: 22px; }
  form { display: flex; gap: 12px; margin-top: 24px; }
  button, a { flex: 1; padding: 12px; border: 1px solid #13213a; border-radius: 8px; background: #fff; font: inherit; color: inherit; text-align: center; text-decoration: none; }
  .main { background: #13213a; color: #fff; }`;

const sendPage = (reply: FastifyReply, title: string, markup: string, status = 200) =>
  reply.code(status).type('text/html; charset=utf-8').send(`<!doctype html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title><style>${STYLE}</style></head>
<body><main><h1>${title}</h1>${markup}</main></body></html>`);

const nameOf = (store: Store, garage_id = 0) => `<b><bdi>${escaped(store.get(Garage, garage_id)?.garage_name ?? '')}</bdi></b>`;

/**
 * Pages that imitate accounting services, calendars and the card processor, so that the app can be used without them. They need no sign-in,
 * because their address contains a secret that only the user who started the process knows.
 */
export function outsidePages(app: FastifyInstance, storeOf: (request: FastifyRequest) => Store): void {
  type ConsentPage = { Params: { secret: string; answer?: string } };
  const showExpired = (reply: FastifyReply) =>
    sendPage(reply, 'This page has expired', '<p>Please go back to Velmora and start again.</p>', 404);

  const showAnswered = (reply: FastifyReply, store: Store, { provider, garage_id, is_linked }: Consent) => {
    const result = is_linked ? 'is connected now' : 'was not connected';
    const next = 'You can close this page and go back to Velmora.';
    return sendPage(reply, PROVIDERS[provider!], `<p>${nameOf(store, garage_id)} ${result}. ${next}</p>`);
  };

  app.get<ConsentPage>('/api/outside/consent/:secret', (request, reply) => {
    const store = storeOf(request);
    const consent = consentOf(store, request.params.secret);
    if (!consent) return showExpired(reply);
    if (consent.is_linked !== undefined) return showAnswered(reply, store, consent);
    const name = PROVIDERS[consent.provider!];
    const question = `<p>May Velmora exchange data of ${nameOf(store, consent.garage_id)} with ${name}?</p>`;
    const button = (answer: string, label: string, look = '') =>
      `<button formaction="/api/outside/consent/${consent.secret}/${answer}" class="${look}">${label}</button>`;
    return sendPage(reply, name, `${question}<form method="post">${button('cancel', 'Cancel')}${button('allow', 'Allow', 'main')}</form>`);
  });
  app.post<ConsentPage>('/api/outside/consent/:secret/:answer', (request, reply) => {
    const store = storeOf(request);
    const consent = consentOf(store, request.params.secret);
    if (!consent) return showExpired(reply);
    const answered = store.inTransaction(() => answerConsent(store, consent, request.params.answer === 'allow'));
    return showAnswered(reply, store, answered);
  });

  type Checkout = { Params: { reference: string } };
  app.get<Checkout>('/api/outside/checkout/:reference', (request, reply) => {
    const store = storeOf(request);
    const purchase = purchaseOf(store, request.params.reference);
    if (!purchase) return showExpired(reply);
    const { garage_id, quantity, amount } = purchase;
    const currency = escaped(store.get(Garage, garage_id!)?.currency_code ?? '');
    const bill = `<p>${quantity} message credits for ${nameOf(store, garage_id)}: <b>${currency} ${formatAmount(amount)}</b></p>`;
    if (purchase.is_paid) return sendPage(reply, 'Paid', `${bill}<form><a href="/">Back to Velmora</a></form>`);
    const buttons = '<a href="/?payment=cancelled">Cancel</a><button class="main">Pay</button>';
    return sendPage(reply, 'Checkout', `${bill}<form method="post">${buttons}</form>`);
  });
  app.post<Checkout>('/api/outside/checkout/:reference', (request, reply) => {
    const store = storeOf(request);
    const purchase = purchaseOf(store, request.params.reference);
    if (!purchase) return showExpired(reply);
    store.inTransaction(() => payPurchase(store, purchase));
    return reply.redirect('/?payment=success', 303);
  });
}
