import { zipSync } from 'fflate';

export interface ArchivedFile {
  name: string;
  bytes: Buffer;
}

/** Fast rather than small, because users wait for the file. */
export const zip = (files: readonly ArchivedFile[]): Buffer =>
  Buffer.from(zipSync(Object.fromEntries(files.map(({ name, bytes }) => [name, bytes])), { level: 1 }));
