import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { setInterval } from 'node:timers';

const running = new Set();

/** Starts a program. `ended` resolves to its exit code and, with `quiet`, its output. */
export function start(command, args, { env = {}, cwd, quiet = false } = {}) {
  const child = spawn(command, args, {
    cwd,
    env: { ...process.env, ...env },
    stdio: quiet ? ['ignore', 'pipe', 'pipe'] : ['ignore', 'inherit', 'inherit'],
  });
  running.add(child);
  let output = '';
  for (const stream of [child.stdout, child.stderr]) stream?.setEncoding('utf8').on('data', (text) => (output += text));
  /** @type {Promise<{ code: number, output: string }>} */
  const ended = new Promise((resolve) => {
    child.once('error', (error) => resolve({ code: 1, output: String(error) }));
    child.once('close', (code) => resolve({ code: code ?? 1, output }));
  }).finally(() => running.delete(child));
  return { ended, stop: (signal) => child.kill(signal) };
}

/** Starts a Node program. `args` are Node's options, the file and its arguments. */
export const startNode = (args, options) => start(process.execPath, args, options);

/** Runs a program and waits until it ends. Throws an error if it fails. */
export async function run(command, args, options) {
  const { code, output } = await start(command, args, options).ended;
  if (code) throw new Error(output || `"${[command, ...args].join(' ')}" failed.`);
}

/** Stops all programs that are still running, and waits until they have ended. */
export async function stopAll() {
  const closed = [...running].map((child) => new Promise((resolve) => child.once('close', resolve)));
  for (const child of running) child.kill();
  await Promise.all(closed);
}

/** Stops the started programs when this process receives a signal to end. */
export function stopOnSignal(exitCode) {
  const end = () => void stopAll().then(() => process.exit(exitCode));
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, end);
  // npm only stops the shell between npm and this process, and the shell ends without passing on the signal
  const shell = process.ppid;
  const watch = () => process.ppid === shell || end();
  if (process.env.npm_lifecycle_event) setInterval(watch, 500).unref();
}

/** Returns the preferred port if it is free, otherwise any free port. */
export const freePort = (preferred = 0) =>
  new Promise((resolve, reject) => {
    const server = createServer();
    server.once('error', (error) => (preferred ? resolve(freePort()) : reject(error)));
    server.listen(preferred, () => {
      const { port } = server.address();
      server.close(() => resolve(port));
    });
  });
