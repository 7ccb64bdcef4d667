// npm start, npm test, npm run dev, bench and shots. Plain Node, since the packages may still be missing.
import { build, installChromium, installPackages } from './lib/prepare.mjs';
import { freePort, startNode, stopAll, stopOnSignal } from './lib/processes.mjs';
import { answers, choosePort, startService } from './lib/serve.mjs';
import { test } from './test.mjs';

const commands = {
  async start() {
    stopOnSignal(0);
    await installPackages();
    await expectFreeData();
    await buildOrFail();
    // doesn't wait for an answer at localhost: with HOST there may be none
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
    // the service prints the address: nobody opens it before there is something to see
    if (!(await answers(app, address))) return (await app.ended).code;
    // a member that the service doesn't know yet is refused, as in tests: else a new field would be dropped without a word
    const env = { PORT: servicePort, ADDRESS: address, REGISTRATION: 'open', STRICT: '1' };
    // Node's own --watch misses the second change of a file that an editor replaces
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

/** Throws when the data can't be used. While a service works on it, a second build would change the app under that one. */
async function expectFreeData() {
  const { lockData } = await typed('../local-backend/engine/data-file.ts');
  lockData().release();
}

async function typed(script) {
  const { register } = await import('tsx/esm/api');
  register();
  return import(script);
}

async function inBrowser(script, args) {
  stopOnSignal(130);
  await installPackages();
  await installChromium();
  await buildOrFail();
  return (await typed(script)).default(args);
}

const [command, ...args] = process.argv.slice(2);
const code = await commands[command](args).catch((error) => {
  console.error(error.message);
  return 1;
});
await stopAll();
process.exit(code);
