import { freePort, startNode } from './processes.mjs';

/** Returns the port in the variable PORT. Without it, returns 8100 or, if that is taken, any free port. */
export async function choosePort() {
  const requested = Number(process.env.PORT ?? 0);
  const port = await freePort(requested || 8100);
  if (requested && port !== requested) throw new Error(`Port ${requested} is taken.`);
  return port;
}

/** Starts the local backend, which also serves the built app. */
export const startService = (port, { env = {}, quiet = false } = {}) =>
  startNode(['--import', 'tsx', 'local-backend/main.ts'], { env: { ...env, PORT: String(port) }, quiet });

/** Starts the local backend and waits until it responds. */
export async function serve(port, options) {
  const service = startService(port, options);
  const address = `http://localhost:${port}`;
  if (!(await waitForResponse(service, address))) throw new Error((await service.ended).output || 'The local backend has ended.');
  return { ...service, address };
}

/** Waits until a program responds at its address. Returns false if the program ends before. */
export async function waitForResponse({ ended }, address) {
  let isOver = false;
  void ended.then(() => (isOver = true));
  while (!isOver && !(await fetch(address).catch(() => false))) await new Promise((resolve) => setTimeout(resolve, 50));
  return !isOver;
}
