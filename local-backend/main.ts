import { networkInterfaces } from 'node:os';
import { DATA_FILE, DataError, errorOf, lockData } from './engine/data-file';
import { createServer } from './server';
import { people } from './sample/people';

const { PORT = '8100', HOST = 'localhost', APP_DIR = 'dist/app', TEST_SWITCHES, STRICT, MAIL_SERVER, REGISTRATION } = process.env;

process.once('uncaughtException', (error) => {
  console.error(errorOf(error));
  process.exit(1);
});
// where users open the app, if that isn't here: it may come from a proxy, in development from a server of its own
const ADDRESS = originIn(process.env['ADDRESS'] || `http://${openedHost()}:${PORT}`);
// a lock that nothing refers to would be cleared away
process.once('exit', lockData(ADDRESS).release);
const forTests = TEST_SWITCHES === '1';
// tests find the codes in the outbox
const print = forTests ? () => undefined : console.log;
const app = createServer({
  dataFile: DATA_FILE,
  appFolder: APP_DIR,
  forTests,
  isStrict: STRICT === '1',
  print,
  address: ADDRESS,
  mailServer: MAIL_SERVER,
  // the owner of any garage can send mails from this service's account, so strangers in the network may not register one
  isRegistrationClosed: (HOST !== 'localhost' || !!process.env['ADDRESS']) && REGISTRATION !== 'open',
});
// a connection that hangs would keep the program, and with it the data
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void app.close().finally(() => process.exit()));
await app.listen({ port: Number(PORT), host: HOST });
console.log(`Velmora runs on ${ADDRESS} (sign in with India, ${people.rajesh.mobile_number})`);
const networks = HOST === '0.0.0.0' ? Object.values(networkInterfaces()).flatMap((ones = []) => ones) : [];
for (const { address, family, internal } of networks)
  if (family === 'IPv4' && !internal) console.log(`On other devices in this network: http://${address}:${PORT}`);

/** The host in the address that opens here. With a single network address as HOST, "localhost" doesn't answer. */
function openedHost(): string {
  if (['', '0.0.0.0', '::'].includes(HOST)) return 'localhost';
  return HOST.includes(':') ? `[${HOST}]` : HOST;
}

/** Refuses an address that would only fail in the links made from it. */
function originIn(address: string): string {
  if (/^https?:\/\/[^/]+\/?$/i.test(address) && URL.canParse(address)) return new URL(address).origin;
  throw new DataError('ADDRESS is no address like https://garage.example');
}
