// The npm commands start, dev, test, bench and shots. Plain JavaScript, because the packages may not be installed yet.
import { build, installChromium, installPackages } from './lib/prepare.mjs';
import { freePort, startNode, stopAll, stopOnSignal } from './lib/processes.mjs';
import { choosePort, startService, waitForResponse } from './lib/serve.mjs';
import { test } from './test.mjs';

const commands = {
  async start() {
    stopOnSignal(0);
    await installPackages();
    await expectFreeData();
    await buildOrFail();
    // doesn't wait for a response from localhost, because with HOST there may be none
    return (await startService(await choosePort()).ended).code;
  },

  async dev() {
    stopOnSignal(0);
    await installPackages();
    await expectFreeData();
    const port = await choosePort();
    const servicePort = String(await freePort());
    const address = `http://localhost:${port}`;
    const app = startNode(['node_modules/@angular/cli/bin/ng.js', 'serve', `--port=${port}`], { env: { SERVICE_PORT: servicePort } });
    // the service starts last, because it prints the address, which should only be opened when the app is ready
    if (!(await waitForResponse(app, address))) return (await app.ended).code;
    // in strict mode, the service refuses unknown members, as in tests. Otherwise it would silently ignore a new field
    const env = { PORT: servicePort, ADDRESS: address, REGISTRATION: 'open', STRICT: '1' };
    // Node's own --watch misses the second change if an editor replaces the file
    const service = startNode(['node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', 'local-backend/main.ts'], { env });
    return (await Promise.race([service.ended, app.ended])).code;
  },

  async test(args) {
    stopOnSignal(130);
    await installPackages();
    await installChromium();
    return test(args);
  },

  bench: (args) => inBrowser('./bench.ts', args),
  shots: (args) => inBrowser('./shots.ts', args),
};

async function buildOrFail() {
  const { code, output } = await build();
  if (code) throw new Error(output);
}

/** Throws an error if the data can't be used. While another service uses it, a build would change the app that this service delivers. */
async function expectFreeData() {
  const { lockData } = await importTypeScript('../local-backend/engine/data-file.ts');
  lockData().release();
}

async function importTypeScript(script) {
  const { register } = await import('tsx/esm/api');
  register();
  return import(script);
}

async function inBrowser(script, args) {
  stopOnSignal(130);
  await installPackages();
  await installChromium();
  await buildOrFail();
  return (await importTypeScript(script)).default(args);
}

const [command, ...args] = process.argv.slice(2);
const code = await commands[command](args).catch((error) => {
  console.error(error.message);
  return 1;
});
await stopAll();
process.exit(code);
