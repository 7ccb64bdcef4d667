import { zipSync } from 'fflate';

export interface ArchivedFile {
  name: string;
  bytes: Buffer;
}

/** Quickly made rather than small: everybody waits for it. */
export const zip = (files: readonly ArchivedFile[]): Buffer =>
  Buffer.from(zipSync(Object.fromEntries(files.map(({ name, bytes }) => [name, bytes])), { level: 1 }));
