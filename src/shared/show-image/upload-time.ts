/** The upload time in ms, which follows the first "_" in the file's name. */
export function uploadTime(link: string): number | undefined {
  const name = link.split(/[?#]/, 1)[0]!.split('/').at(-1)!;
  const digits = /^[^_]*_(\d+)(?=[._]|$)/.exec(name)?.[1];
  return digits ? Number(digits) : undefined;
}
