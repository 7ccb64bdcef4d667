/** The plate was typed by somebody, and a file's name can't hold everything. */
export const stickerFileName = (plate: string | null | undefined) => `sticker-${(plate ?? '').replace(/[^\p{L}\p{N}_-]/gu, '')}`;
