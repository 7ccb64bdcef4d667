/** Uploaded files carry their time after the first "_" of their name, in milliseconds. */
export function uploadTime(link: string): number | undefined {
  const name = link.split(/[?#]/, 1)[0]!.split('/').at(-1)!;
  const digits = /^[^_]*_(\d+)(?=[._]|$)/.exec(name)?.[1];
  return digits ? Number(digits) : undefined;
}
