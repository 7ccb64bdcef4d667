import { spawn } from 'node:child_process';
import { createServer } from 'node:net';
import { setInterval } from 'node:timers';

const running = new Set();

/** Starts a program. `ended` gives its exit code and, when it is quiet, all that it printed. */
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

/** Starts a Node program: a file, or options and a file. */
export const startNode = (args, options) => start(process.execPath, args, options);

/** Runs a program to its end and throws when it fails. */
export async function run(command, args, options) {
  const { code, output } = await start(command, args, options).ended;
  if (code) throw new Error(output || `"${[command, ...args].join(' ')}" failed.`);
}

/** Ends every program that is still running, and waits for it. */
export async function stopAll() {
  const closed = [...running].map((child) => new Promise((resolve) => child.once('close', resolve)));
  for (const child of running) child.kill();
  await Promise.all(closed);
}

/** Ends the started programs when this one is told to end. */
export function stopOnSignal(exitCode) {
  const end = () => void stopAll().then(() => process.exit(exitCode));
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, end);
  // npm tells only the shell between, which ends without a word
  const shell = process.ppid;
  const watch = () => process.ppid === shell || end();
  if (process.env.npm_lifecycle_event) setInterval(watch, 500).unref();
}

/** The wanted port when nobody listens on it, else any free one. */
export const freePort = (wanted = 0) =>
  new Promise((resolve, reject) => {
    const server = createServer();
    server.once('error', (error) => (wanted ? resolve(freePort()) : reject(error)));
    server.listen(wanted, () => {
      const { port } = server.address();
      server.close(() => resolve(port));
    });
  });
