import Fastify, { type FastifyInstance, type FastifyReply, type FastifyRequest, type HTTPMethods } from 'fastify';
import { setTimeout as wait } from 'node:timers/promises';
import { text } from '#core/words/text';
import { opensOutside } from '#rules/files/outside';
import { resumeUploads } from './csv/uploads';
import { requests } from './domains';
import { fromClient, openFile, toClient } from './files';
import { switchAllOn } from './garage-properties';
import { checkMailServer, stopMail, startMail, type MailService } from './mail';
import { addMakes } from './makes';
import { resumeTasks } from './background-files';
import { outsidePages } from './outside-pages';
import { sendReminders } from './reminders';
import type { SIZES } from './sample/sizes';
import { reachOf, findSignedInUser, type GarageUser } from './engine/accounts';
import type { Handler } from './engine/answers';
import { appFiles } from './engine/app-files';
import { endWorkerThreads } from './engine/worker';
import { idList, type Call, type Texts } from './engine/call';
import { DAMAGED, DataError, errorOf } from './engine/data-file';
import { runOnce } from './engine/run-once';
import { ACCESS_DENIED, NamingRefusal, Refusal, UntranslatedRefusal } from './engine/errors';
import { asText, type Audited } from './engine/records';
import { sampleData, Spaces } from './spaces';
import { Store } from './engine/store';
import { strictly } from './engine/strict';
import { takeError, testSwitches } from './test-switches';

export interface Settings {
  dataFile: string;
  appFolder: string;
  /** Enables separate data for each test and the requests under `_test/`. */
  forTests?: boolean;
  /** Refuses requests with members that would otherwise be ignored silently. */
  isStrict?: boolean;
  print: (line: string) => void;
  /** The address at which users open this service. */
  address?: string;
  mailServer?: string;
  /** Whether strangers can't register a garage. If missing, only pages of other websites can't. */
  isRegistrationClosed?: boolean;
  /** The amounts of sample data. */
  sizes?: typeof SIZES;
}

type Request = FastifyRequest<{ Params: Texts; Querystring: Record<string, string | string[]> }>;

const ANONYMOUS: GarageUser = { user_id: 0 };

/** In bytes. Images are sent as text inside JSON. */
const MAX_BODY_BYTES = 32 * 1024 * 1024;
/** The limit for requests without sign-in, because parsing megabytes of JSON blocks all other requests. */
const MAX_ANONYMOUS_BODY_BYTES = 10_000;

/** The interval in which due reminders are sent, in milliseconds. */
const REMINDER_INTERVAL_MS = 10 * 60_000;
/** Ends requests that are never sent completely. Otherwise they could use up all connections. Long enough for pictures on slow phones. */
const REQUEST_TIMEOUT_MS = 5 * 60_000;

export function createServer({
  dataFile,
  appFolder,
  forTests,
  isStrict,
  print,
  address = '',
  mailServer,
  isRegistrationClosed,
  sizes,
}: Settings): FastifyInstance {
  const app = Fastify({
    forceCloseConnections: true,
    bodyLimit: MAX_ANONYMOUS_BODY_BYTES,
    requestTimeout: REQUEST_TIMEOUT_MS,
    routerOptions: { ignoreDuplicateSlashes: true, ignoreTrailingSlash: true, maxParamLength: 1000 },
  });
  const mainStore = new Store(dataFile, { print });
  if (!mainStore.isSound()) throw DAMAGED;
  if (mainStore.isEmpty()) mainStore.takeOver(sampleData(sizes));
  else
    mainStore.inTransaction(() => {
      addMakes(mainStore);
      switchAllOn(mainStore);
    });
  checkMailServer(mailServer);
  const mailService: MailService = { server: mailServer, address, print, underway: new Map() };
  startMail(mainStore, mailService);
  resumeUploads(mainStore);
  resumeTasks(mainStore);
  const remind = () => void sendReminders(mainStore).catch(report);
  remind();
  const reminderTimer = setInterval(remind, REMINDER_INTERVAL_MS).unref();
  app.addHook('onClose', async () => {
    clearInterval(reminderTimer);
    await endWorkerThreads(mainStore);
    await stopMail(mailService);
    mainStore.close();
  });
  const requestedOrigin = ({ protocol, host }: FastifyRequest) => `${protocol}://${host}`;
  // a proxy may use another host than the users do
  const originOf = (request: FastifyRequest) => (address.startsWith('https:') ? address : requestedOrigin(request));
  /**
   * Whether a page of another website sent the request, from a browser on this computer. A website can also make its own name point here, and
   * a request for a picture names no origin.
   */
  const isFromOtherSite = (request: FastifyRequest) => {
    const own = requestedOrigin(request);
    const { origin = own, 'sec-fetch-site': sender = 'same-origin' } = request.headers;
    return origin !== own || sender !== 'same-origin' || opensOutside(own);
  };
  const spaces = new Spaces(sizes);
  const storeOf = ({ headers }: FastifyRequest) => {
    const [, space] = (forTests && /\btest-space=([^;]+)/.exec(headers.cookie ?? '')) || [];
    if (!space) return mainStore;
    const store = spaces.open(space);
    startMail(store, mailService);
    return store;
  };

  app.removeAllContentTypeParsers();
  app.addContentTypeParser('*', { parseAs: 'string' }, (request, body, done) =>
    // links in a page that was opened before the service got its address have the requested origin
    done(null, readBody(fromClient(String(body), [originOf(request), requestedOrigin(request)]))),
  );

  app.addHook('onRequest', async ({ method, headers }, reply) => {
    // the app may come from another origin, as it does on phones; this is safe because the access token is in a header, not in a cookie
    void reply.header('access-control-allow-origin', '*').header('access-control-expose-headers', '*');
    if (method !== 'OPTIONS') return;
    void reply.header('access-control-allow-methods', 'GET, POST, PUT, DELETE');
    await reply
      .header('access-control-allow-headers', headers['access-control-request-headers'] ?? '*')
      .code(204)
      .send();
  });

  app.setErrorHandler<Error & { statusCode?: number }>((error, request, reply) => {
    const { status, stored } = error instanceof Refusal ? error : { status: error.statusCode ?? 500 };
    if (status >= 500 && !(error instanceof Refusal)) report(error);
    const first = stored && { stored: readBody(toClient(stored, originOf(request))) };
    const { sentence, names } = error instanceof NamingRefusal ? error : {};
    const message = status === 413 ? text('This is too large to be stored. Please choose a smaller file.') : error.message;
    return reply.code(status).send({ status, message, detail: message, sentence, names, ...first });
  });

  const serveApp = appFiles(appFolder);
  app.setNotFoundHandler((request, reply) => {
    if (['GET', 'HEAD'].includes(request.method) && !request.url.startsWith('/api/')) return serveApp(request, reply);
    throw new UntranslatedRefusal(`Unknown request: ${request.method} ${request.url}`, 404);
  });

  const handlerOf = (handler: Handler) => async (request: Request, reply: FastifyReply) => {
    if (forTests) await applyTestError(storeOf(request), request);
    const call: Call = {
      ...readCall(storeOf(request), handler, request),
      print,
      isRegistrationClosed: isRegistrationClosed ?? isFromOtherSite(request),
    };
    const type = handler.text ? 'text/plain' : 'application/json';
    // a handler can return a refusal instead of throwing it, because an exception would roll back what was stored with it
    let refusal: Refusal | undefined;
    const work = () => {
      const result = forTests || isStrict ? strictly(handler, call) : handler(call);
      if (result instanceof Refusal) refusal = result;
      return handler.text ? asText(result) : JSON.stringify(result === undefined ? {} : result);
    };
    const idempotencyKey = handler.open ? undefined : request.headers['idempotency-key'];
    const address = `${request.method} ${request.url.split('?')[0]}`;
    const response = call.store.inTransaction(() => (idempotencyKey ? runOnce(call, address, String(idempotencyKey), work) : work()));
    if (refusal) throw refusal;
    return reply.type(`${type}; charset=utf-8`).send(toClient(response, originOf(request)));
  };
  /** Runs before the body is read. */
  const checkSignIn = (request: FastifyRequest, _reply: FastifyReply, done: () => void) => {
    findSignedInUser(storeOf(request), tokenOf(request));
    done();
  };
  for (const [address, handler] of Object.entries({ ...requests(), ...testSwitches })) {
    const [method, path = ''] = address.split(' ');
    if (path.startsWith('_test/') && !forTests) continue;
    const limits = handler.open ? {} : { onRequest: checkSignIn, bodyLimit: MAX_BODY_BYTES };
    app.route({ method: method as HTTPMethods, url: `/api/${path}`, handler: handlerOf(handler), ...limits });
  }
  outsidePages(app, storeOf);
  if (forTests)
    app.post('/api/_test/reset', (request) => {
      storeOf(request).takeOver(sampleData(sizes));
      return {};
    });
  // this is a key in the database and not a file path, so it can't lead out of a folder
  app.get<{ Params: { '*': string } }>('/files/*', async (request, reply) => {
    const file = await openFile(storeOf(request), request.params['*'], originOf(request));
    if (!file) throw new UntranslatedRefusal('This file does not exist', 404);
    // browsers would run scripts in SVG and other XML files as part of this site
    if (file.type.includes('xml')) void reply.header('content-disposition', 'attachment');
    return reply.type(file.type).header('x-content-type-options', 'nosniff').send(file.bytes);
  });
  return app;
}

/** Prints an error. Ends the service if the data file is permanently damaged. */
function report(error: unknown): void {
  const reported = errorOf(error);
  if (reported instanceof DataError && reported.lasting)
    setImmediate(() => {
      throw reported;
    });
  else console.error(reported);
}

/** Parses JSON. Some uploads are plain text with the same content type. */
function readBody(body: string): unknown {
  try {
    return body ? JSON.parse(body) : undefined;
  } catch {
    return body;
  }
}

const tokenOf = ({ headers }: FastifyRequest) => headers.authorization?.replace(/^Bearer /, '');

function readCall(store: Store, handler: Handler, request: Request): Omit<Call, 'print'> {
  const { headers, params, body } = request;
  const query = Object.fromEntries(Object.entries(request.query).map(([key, value]) => [key, String(value)]));
  const token = tokenOf(request);
  const user = handler.open ? ANONYMOUS : findSignedInUser(store, token);
  const reach = reachOf(store, user, handler.reach);
  const inBody = ((Array.isArray(body) ? body[0] : body) ?? {}) as Record<string, unknown>;
  const idsInRequest = [
    params['g'],
    query['garage_id'],
    query['garageId'],
    query['garage_ids'],
    inBody['garage_id'],
    inBody['garage_ids'],
  ].map(idList);
  const garage_ids = [...idsInRequest, idList(headers['x-garage-id'])].find((ids) => ids.length) ?? (reach.length === 1 ? reach : []);
  const requestedIds = [...idsInRequest.flat(), ...garage_ids];
  if (!handler.open && handler.reach !== 'any' && !requestedIds.every((id) => reach.includes(id))) throw new Refusal(ACCESS_DENIED);
  const screen = headers['page-url'] && String(headers['page-url']);
  const seen = { id: Number(params['id'] ?? params['g']), updated_at: (body as Audited | undefined)?.updated_at };
  // requests without sign-in must not store anything in a garage
  return { store, params, query, body, user, token, garage_ids: handler.open ? [] : garage_ids, reach, seen, screen };
}

/** Applies failures and delays that a test has requested. */
async function applyTestError(store: Store, request: Request): Promise<void> {
  const path = request.url.split('?')[0]!.replace(/^\/api\//, '');
  const error = takeError(store, request.method, [path, request.routeOptions.url!.replace(/^\/api\//, '')]);
  if (error?.delay_ms) await wait(error.delay_ms);
  if (error?.status) throw new UntranslatedRefusal(error.message ?? 'Failed as asked', error.status);
}
