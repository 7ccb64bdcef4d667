import type { FastifyReply, FastifyRequest } from 'fastify';
import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { extname, join, normalize } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.csv': 'text/csv; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
  '.woff2': 'font/woff2',
};
const COMPRESSED_TYPES = ['.ico', '.jpg', '.png', '.woff2'];
/** Files of the build have a hash in their names, so they can be cached forever: "chunk-Bh8ECsoO.js". */
const HASHED_NAME = /-[\w-]{8}\.(js|css|woff2)$/;

const COMPRESS = {
  br: (bytes: Buffer) => promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }),
  gzip: promisify<Buffer, Buffer>(gzip),
  identity: (bytes: Buffer) => Promise.resolve(bytes),
};
type Coding = keyof typeof COMPRESS;

interface CachedFile {
  modifiedAt: number;
  etag: string;
  bytes: Partial<Record<Coding, Promise<Buffer>>>;
}

/** Browsers request this icon for every page or file that doesn't specify one. */
const ICON = { requested: '/favicon.ico', served: '/assets/logo.svg' };

/** Serves the built app. Files are compressed once and cached until the next build. */
export function appFiles(folder: string) {
  const files = new Map<string, CachedFile>();

  async function open(path: string): Promise<CachedFile | undefined> {
    const stats = await stat(path).catch(() => undefined);
    if (!stats?.isFile()) return undefined;
    const cached = files.get(path);
    if (cached?.modifiedAt === stats.mtimeMs) return cached;
    const identity = readFile(path);
    const etag = `"${createHash('sha1')
      .update(await identity)
      .digest('base64url')}"`;
    const file = { modifiedAt: stats.mtimeMs, etag, bytes: { identity } };
    files.set(path, file);
    return file;
  }

  return async (request: FastifyRequest, reply: FastifyReply) => {
    const address = request.url.split('?')[0]!;
    // normalizing an absolute path removes "..", so it can't leave the folder
    const requested = join(folder, address === ICON.requested ? ICON.served : normalize(`/${decodeURIComponent(address)}`));
    // health checks request the start page without an Accept header
    const wantsPage = requested === join(folder, '/') || request.headers.accept?.includes('text/html');
    let path = requested;
    let file = await open(path);
    if (!file && wantsPage) file = await open((path = join(folder, 'index.html')));
    if (!file)
      return reply
        .code(404)
        .type('text/plain')
        .send(wantsPage ? 'The app is not built yet: run "npm start".' : 'Not found');

    void reply.header('etag', file.etag).header('vary', 'accept-encoding');
    void reply.header('cache-control', HASHED_NAME.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache');
    if (request.headers['if-none-match'] === file.etag) return reply.code(304).send();

    const accepted = request.headers['accept-encoding'] ?? '';
    const coding: Coding = COMPRESSED_TYPES.includes(extname(path))
      ? 'identity'
      : /\bbr\b/.test(accepted)
        ? 'br'
        : /\bgzip\b/.test(accepted)
          ? 'gzip'
          : 'identity';
    if (coding !== 'identity') void reply.header('content-encoding', coding);
    const bytes = (file.bytes[coding] ??= file.bytes.identity!.then(COMPRESS[coding]));
    return reply.type(TYPES[extname(path)] ?? 'application/octet-stream').send(await bytes);
  };
}
