/** Removes characters that a file name can't contain, since users can type anything as a plate. */
export const stickerFileName = (plate: string | null | undefined) => `sticker-${(plate ?? '').replace(/[^\p{L}\p{N}_-]/gu, '')}`;
