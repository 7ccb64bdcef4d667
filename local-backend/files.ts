import { randomUUID } from 'node:crypto';
import { fileName } from '#rules/files/file-name';
import { plainText, type Requests } from './engine/answers';
import { inWorkerThread } from './engine/worker';
import type { Call } from './engine/call';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { read, text } from './engine/records';
import type { Store, StoredFile } from './engine/store';
import type { ArchivedFile } from './engine/zip';
import type { Look } from './pdf/letterhead';
import { type Block, pdf } from './pdf/pdf';
import type { Picture } from './pdf/pictures';
import { type Section, tablePdf } from './pdf/table';

// The type of a file is detected by its first bytes. Other files are refused, because markup, for example, could run as a page of this
// service.
const KINDS = [
  { extension: 'jpeg', type: 'image/jpeg', begin: /^\xff\xd8\xff/ },
  { extension: 'png', type: 'image/png', begin: /^\x89PNG/ },
  { extension: 'gif', type: 'image/gif', begin: /^GIF8/ },
  { extension: 'webp', type: 'image/webp', begin: /^RIFF.{4}WEBP/s },
  { extension: 'pdf', type: 'application/pdf', begin: /^%PDF-/ },
];

// Records contain the address of a file without the host, because its port can change. Clients get `<origin>/files/<garage>/<name>`.
const STORED_FILE = 'kept-file:';
/** A placeholder for the host in links to this service's own pages. */
export const OWN_HOST = 'own-host:';
export const toClient = (answer: string, origin: string) => answer.replaceAll(STORED_FILE, `${origin}/files/`).replaceAll(OWN_HOST, origin);
export const fromClient = (body: string, origins: readonly string[]) =>
  origins.reduce((text, origin) => text.replaceAll(`${origin}/files/`, STORED_FILE), body);

export const newFile = (call: Call, name: string, type: string, bytes: Buffer): StoredFile => ({
  key: `${call.garage_ids[0]}/${name}`,
  type,
  bytes,
});
/** Stores files and returns their addresses. */
export const keepFiles = (store: Store, files: readonly StoredFile[]): string[] =>
  files.map((file) => {
    store.saveFile(file);
    return STORED_FILE + file.key;
  });
export const keepFile = (call: Call, name: string, type: string, bytes: Buffer): string =>
  keepFiles(call.store, [newFile(call, name, type, bytes)])[0]!;

/** The content of a document: either texts and tables, or a report. */
type Content = { title: string } & ({ lines: Block[]; look?: Look } | { about: string; sections: Section[]; isFromRight?: boolean });
const CONTENT = 'content of a document';
const serialize = (content: Content) => Buffer.from(JSON.stringify(content));
/** Most documents are never opened, so only their content is stored. The PDF is created when a user opens it. */
export const newDocument = (call: Call, name: string, content: Content): StoredFile => newFile(call, name, CONTENT, serialize(content));
export const keepContent = (call: Call, name: string, content: Content): string =>
  keepFiles(call.store, [newDocument(call, name, content)])[0]!;

const keyOf = (address: string) => address.replace(STORED_FILE, '');

/** Loads the pictures in a document that are stored in this service. */
export function withPictures(store: Store, blocks: Block[], origin = ''): Block[] {
  const loadPicture = (picture: Picture): Picture => {
    const { address } = picture;
    const bytes = address.startsWith(STORED_FILE) ? store.file(keyOf(address))?.bytes : undefined;
    return { ...picture, address: toClient(address, origin), bytes };
  };
  return blocks.map((block) => {
    if (typeof block === 'string') return block;
    if ('pictures' in block) return { pictures: block.pictures.map(loadPicture) };
    if ('parties' in block) return { ...block, logo: block.logo && loadPicture(block.logo) };
    return 'notes' in block ? { ...block, signature: block.signature && loadPicture(block.signature) } : block;
  });
}

/**
 * Converts a document's content to a PDF and returns other files unchanged. `origin` is the address of this service, for links in the PDF.
 */
function convertToPdf(store: Store, file: StoredFile, origin = ''): StoredFile {
  if (file.type !== CONTENT) return file;
  const content = JSON.parse(String(file.bytes)) as Content;
  const { title } = content;
  const bytes =
    'lines' in content
      ? pdf(title, withPictures(store, content.lines, origin), content.look)
      : tablePdf(title, content.about, content.sections, content.isFromRight);
  return { key: file.key, type: 'application/pdf', bytes };
}

/** In bytes. PDFs of larger documents are created in a worker thread, so that other requests don't wait. */
const LARGE_BYTES = 100_000;
const convertInThread = inWorkerThread('drawing', (store, { key, origin }: { key: string; origin: string }) => [
  convertToPdf(store, store.file(key)!, origin),
]);

/** Returns a stored file for download. */
export async function openFile(store: Store, key: string, origin: string): Promise<StoredFile | undefined> {
  const file = store.file(key);
  if (file?.type === CONTENT && file.bytes.length > LARGE_BYTES) return (await convertInThread(store, { key, origin }))[0];
  return file && convertToPdf(store, file, origin);
}

export interface NamedFile extends ArchivedFile {
  type: string;
}
/** Returns the stored file with this address, and its name. */
export function findFile({ store }: Call, address: string): NamedFile | undefined {
  const key = keyOf(address);
  const file = store.file(key);
  return file && { name: fileName(key), ...convertToPdf(store, file) };
}
/** Like `findFile`, for emails. PDFs of large documents are created in a worker thread. `origin` is the address of this service. */
export async function fileToSend(store: Store, address: string, origin: string): Promise<NamedFile | undefined> {
  const file = await openFile(store, keyOf(address), origin);
  return file && { name: fileName(file.key), ...file };
}

/**
 * Stores a document as "invoice-10482-…pdf". Pages read its type from the text before the first "-". The name ends with a random text,
 * because everybody who knows the address can open the document.
 */
export const keepDocument = (call: Call, name: string, title: string, lines: Block[], look?: Look): string =>
  keepContent(call, `${name}-${randomUUID()}.pdf`, { title, lines, look });

/** Replaces the content of a document and keeps its address, so that links that were sent earlier show the current version. */
export const renewDocument = ({ store }: Call, address: string, title: string, lines: Block[]): void =>
  store.saveFile({ key: keyOf(address), type: CONTENT, bytes: serialize({ title, lines }) });

function storeUpload(call: Call): string {
  const { extension, file_to_upload = '' } = read({ extension: text, file_to_upload: text }, call.body);
  const bytes = Buffer.from(file_to_upload.replace(/^data:[^,]*,/, ''), 'base64');
  const begin = bytes.toString('latin1', 0, 16);
  const csv = extension === 'csv' && !bytes.includes(0) && { extension, type: 'text/csv; charset=utf-8' };
  const kind = KINDS.find((item) => item.begin.test(begin)) ?? csv;
  if (!bytes.length || !kind) throw new Refusal('Only pictures, PDF and CSV files can be uploaded');
  // pages read the time of the upload from the name. The random folder prevents guessing the address
  return keepFile(call, `${randomUUID()}/photo_${Date.now()}.${kind.extension}`, kind.type, bytes);
}

const PICTURE = /\.(jpeg|png|gif|webp)$/;

/**
 * Returns the garage's folder, followed by its pictures. Documents and reports aren't listed, because everybody who knows their address can
 * open them.
 */
function listFolder(call: Call) {
  const { prefix = '' } = call.query;
  if (!prefix.endsWith('/') || !call.reach.includes(Number(prefix.split('/')[0]))) throw new Refusal(ACCESS_DENIED);
  const pictures = call.store.fileKeys(prefix).filter((key) => PICTURE.test(key));
  return [prefix, ...pictures].map((Key) => ({ Key }));
}

export const files: Requests = {
  'POST document/image/upload': plainText(storeUpload),
  'POST oms/object/image/upload': plainText(storeUpload),
  'GET document/image/list': listFolder,
};
