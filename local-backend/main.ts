import { networkInterfaces } from 'node:os';
import { DATA_FILE, DataError, errorOf, lockData } from './engine/data-file';
import { createServer } from './server';
import { people } from './sample/people';

const { PORT = '8100', HOST = 'localhost', APP_DIR = 'dist/app', TEST_SWITCHES, STRICT, MAIL_SERVER, REGISTRATION } = process.env;

process.once('uncaughtException', (error) => {
  console.error(errorOf(error));
  process.exit(1);
});
// the address at which users open the app, which differs behind a proxy and with a development server
const ADDRESS = originIn(process.env['ADDRESS'] || `http://${openedHost()}:${PORT}`);
// `process` keeps a reference to the lock, which would otherwise be garbage-collected
process.once('exit', lockData(ADDRESS).release);
const forTests = TEST_SWITCHES === '1';
// tests read the codes from the stored messages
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
  isRegistrationClosed: REGISTRATION === 'open' ? false : HOST !== 'localhost' || !!process.env['ADDRESS'] || undefined,
});
// ends the process even if a connection hangs, because the data would stay locked
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void app.close().finally(() => process.exit()));
await app.listen({ port: Number(PORT), host: HOST });
console.log(`Velmora runs on ${ADDRESS} (sign in with India, ${people.rajesh.mobile_number})`);
const networks = HOST === '0.0.0.0' ? Object.values(networkInterfaces()).flatMap((interfaces = []) => interfaces) : [];
for (const { address, family, internal } of networks)
  if (family === 'IPv4' && !internal) console.log(`On other devices in this network: http://${address}:${PORT}`);

/** The host in the address that is printed. If HOST is a single network address, "localhost" doesn't respond. */
function openedHost(): string {
  if (['', '0.0.0.0', '::'].includes(HOST)) return 'localhost';
  return HOST.includes(':') ? `[${HOST}]` : HOST;
}

/** Refuses an invalid address, which would otherwise only be noticed in links. */
function originIn(address: string): string {
  if (/^https?:\/\/[^/]+\/?$/i.test(address) && URL.canParse(address)) return new URL(address).origin;
  throw new DataError('ADDRESS is not an address like https://garage.example');
}
