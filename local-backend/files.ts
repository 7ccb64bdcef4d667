import { randomUUID } from 'node:crypto';
import { fileName } from '#rules/files/file-name';
import { plainText, type Requests } from './engine/answers';
import { beside } from './engine/beside';
import type { Call } from './engine/call';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { read, text } from './engine/records';
import type { Store, StoredFile } from './engine/store';
import type { ArchivedFile } from './engine/zip';
import type { Look } from './pdf/letterhead';
import { type Block, pdf } from './pdf/pdf';
import type { Picture } from './pdf/pictures';
import { type Section, tablePdf } from './pdf/table';

// what a file is told by its first bytes; anything else, such as markup, could run as a page of this address
const KINDS = [
  { extension: 'jpeg', type: 'image/jpeg', begin: /^\xff\xd8\xff/ },
  { extension: 'png', type: 'image/png', begin: /^\x89PNG/ },
  { extension: 'gif', type: 'image/gif', begin: /^GIF8/ },
  { extension: 'webp', type: 'image/webp', begin: /^RIFF.{4}WEBP/s },
  { extension: 'pdf', type: 'application/pdf', begin: /^%PDF-/ },
];

// Records keep the address of a file without the host, which changes with the port.
// What the client sees is origin + "/files/" + garage + "/" + name.
const KEPT_ADDRESS = 'kept-file:';
/** Stands for the host in the addresses of this service's own pages. */
export const OWN_HOST = 'own-host:';
export const toClient = (answer: string, origin: string) =>
  answer.replaceAll(KEPT_ADDRESS, `${origin}/files/`).replaceAll(OWN_HOST, origin);
export const fromClient = (body: string, origins: readonly string[]) =>
  origins.reduce((kept, origin) => kept.replaceAll(`${origin}/files/`, KEPT_ADDRESS), body);

export const newFile = (call: Call, name: string, type: string, bytes: Buffer): StoredFile => ({
  key: `${call.garage_ids[0]}/${name}`,
  type,
  bytes,
});
/** Keeps files and answers their addresses. */
export const keepFiles = (store: Store, files: readonly StoredFile[]): string[] =>
  files.map((file) => {
    store.saveFile(file);
    return KEPT_ADDRESS + file.key;
  });
export const keepFile = (call: Call, name: string, type: string, bytes: Buffer): string =>
  keepFiles(call.store, [newFile(call, name, type, bytes)])[0]!;

/** What a document shows: texts and tables to hand over, or a report. */
type Content = { title: string } & ({ lines: Block[]; look?: Look } | { about: string; sections: Section[]; isFromRight?: boolean });
const CONTENT = 'content of a document';
const packed = (content: Content) => Buffer.from(JSON.stringify(content));
/** Most documents are never opened: they are kept as what they show, and drawn when somebody reads them. */
export const newDocument = (call: Call, name: string, content: Content): StoredFile => newFile(call, name, CONTENT, packed(content));
export const keepContent = (call: Call, name: string, content: Content): string =>
  keepFiles(call.store, [newDocument(call, name, content)])[0]!;

const keyOf = (address: string) => address.replace(KEPT_ADDRESS, '');

/** Pictures come into a document when it is drawn, as far as they lie here. */
export function withPictures(store: Store, blocks: Block[], origin = ''): Block[] {
  const found = (picture: Picture): Picture => {
    const { address } = picture;
    const bytes = address.startsWith(KEPT_ADDRESS) ? store.file(keyOf(address))?.bytes : undefined;
    return { ...picture, address: toClient(address, origin), bytes };
  };
  return blocks.map((block) => {
    if (typeof block === 'string') return block;
    if ('pictures' in block) return { pictures: block.pictures.map(found) };
    if ('parties' in block) return { ...block, logo: block.logo && found(block.logo) };
    return 'notes' in block ? { ...block, signature: block.signature && found(block.signature) } : block;
  });
}

/** A kept file as whoever opens it gets it. `origin`: where this service is found, for the addresses in it. */
function opened(store: Store, file: StoredFile, origin = ''): StoredFile {
  if (file.type !== CONTENT) return file;
  const content = JSON.parse(String(file.bytes)) as Content;
  const { title } = content;
  const bytes =
    'lines' in content
      ? pdf(title, withPictures(store, content.lines, origin), content.look)
      : tablePdf(title, content.about, content.sections, content.isFromRight);
  return { key: file.key, type: 'application/pdf', bytes };
}

/** In bytes. Documents that show more take longer to draw than others should wait. */
const LARGE_BYTES = 100_000;
const drawn = beside('drawing', (store, { key, origin }: { key: string; origin: string }) => [opened(store, store.file(key)!, origin)]);

/** A kept file for whoever asks for its address. */
export async function openFile(store: Store, key: string, origin: string): Promise<StoredFile | undefined> {
  const file = store.file(key);
  if (file?.type === CONTENT && file.bytes.length > LARGE_BYTES) return (await drawn(store, { key, origin }))[0];
  return file && opened(store, file, origin);
}

export interface KeptFile extends ArchivedFile {
  type: string;
}
/** The kept file of such an address, with its name. */
export function keptFile({ store }: Call, address: string): KeptFile | undefined {
  const key = keyOf(address);
  const file = store.file(key);
  return file && { name: fileName(key), ...opened(store, file) };
}
/** The same for a mail. `origin`: where this service is found. Large documents are drawn beside the others. */
export async function fileToSend(store: Store, address: string, origin: string): Promise<KeptFile | undefined> {
  const file = await openFile(store, keyOf(address), origin);
  return file && { name: fileName(file.key), ...file };
}

/**
 * A document such as "invoice-10482-" with a random end; pages read its kind before the first "-".
 * Whoever knows the address may read it, so nobody can guess it.
 */
export const keepDocument = (call: Call, name: string, title: string, lines: Block[], look?: Look): string =>
  keepContent(call, `${name}-${randomUUID()}.pdf`, { title, lines, look });

/** Draws a document anew under the address that it has: a link that was sent before leads to what holds now. */
export const renewDocument = ({ store }: Call, address: string, title: string, lines: Block[]): void =>
  store.saveFile({ key: keyOf(address), type: CONTENT, bytes: packed({ title, lines }) });

function storeUpload(call: Call): string {
  const { extension, file_to_upload = '' } = read({ extension: text, file_to_upload: text }, call.body);
  const bytes = Buffer.from(file_to_upload.replace(/^data:[^,]*,/, ''), 'base64');
  const begin = bytes.toString('latin1', 0, 16);
  const csv = extension === 'csv' && !bytes.includes(0) && { extension, type: 'text/csv; charset=utf-8' };
  const kind = KINDS.find((item) => item.begin.test(begin)) ?? csv;
  if (!bytes.length || !kind) throw new Refusal('Only pictures, PDF and CSV files can be stored');
  // pages read the time from the name, which could be guessed
  return keepFile(call, `${randomUUID()}/photo_${Date.now()}.${kind.extension}`, kind.type, bytes);
}

const PICTURE = /\.(jpeg|png|gif|webp)$/;

/** A garage's folder itself, then the pictures in it: whoever knows the address of a document or a report may read it. */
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
