import { freePort, startNode } from './processes.mjs';

/** The port that the environment names, else the usual one, else a free one. */
export async function choosePort() {
  const named = Number(process.env.PORT ?? 0);
  const port = await freePort(named || 8100);
  if (named && port !== named) throw new Error(`Port ${named} is taken.`);
  return port;
}

/** Starts the local backend, which also serves the built app. */
export const startService = (port, { env = {}, quiet = false } = {}) =>
  startNode(['--import', 'tsx', 'local-backend/main.ts'], { env: { ...env, PORT: String(port) }, quiet });

/** The same, and waits until it answers. */
export async function serve(port, options) {
  const service = startService(port, options);
  const address = `http://localhost:${port}`;
  if (!(await answers(service, address))) throw new Error((await service.ended).output || 'The local backend has ended.');
  return { ...service, address };
}

/** Waits until a started program answers at its address. False when it ends before. */
export async function answers({ ended }, address) {
  let isOver = false;
  void ended.then(() => (isOver = true));
  while (!isOver && !(await fetch(address).catch(() => false))) await new Promise((resolve) => setTimeout(resolve, 50));
  return !isOver;
}
