import { crc32 } from 'node:zlib';

export interface ArchivedFile {
  name: string;
  bytes: Buffer;
}

const UTF8_NAMES = 0x800;
/** The first day that the format knows. */
const DAY = 0x21;

/** An archive of files as they are: documents hardly get smaller. */
export function zip(files: ArchivedFile[]): Buffer {
  const parts: Buffer[] = [];
  const entries: Buffer[] = [];
  let offset = 0;
  for (const { name, bytes } of files) {
    const title = Buffer.from(name);
    // version, flags, method, time, day, checksum, both sizes, lengths of the name and of what follows it
    const facts = Buffer.alloc(26);
    facts.writeUInt16LE(20, 0);
    facts.writeUInt16LE(UTF8_NAMES, 2);
    facts.writeUInt16LE(DAY, 8);
    facts.writeUInt32LE(crc32(bytes), 10);
    facts.writeUInt32LE(bytes.length, 14);
    facts.writeUInt32LE(bytes.length, 18);
    facts.writeUInt16LE(title.length, 22);
    // where the file stands, after members that stay empty
    const place = Buffer.alloc(14);
    place.writeUInt32LE(offset, 10);
    entries.push(Buffer.from('PK\x01\x02\x14\0', 'latin1'), facts, place, title);
    const file = [Buffer.from('PK\x03\x04', 'latin1'), facts, title, bytes];
    parts.push(...file);
    offset += file.reduce((sum, { length }) => sum + length, 0);
  }
  const index = Buffer.concat(entries);
  const end = Buffer.alloc(22);
  end.write('PK\x05\x06', 'latin1');
  end.writeUInt16LE(files.length, 8);
  end.writeUInt16LE(files.length, 10);
  end.writeUInt32LE(index.length, 12);
  end.writeUInt32LE(offset, 16);
  return Buffer.concat([...parts, index, end]);
}
