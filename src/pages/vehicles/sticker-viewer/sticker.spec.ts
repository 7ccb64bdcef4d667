import { expect, it } from 'vitest';
import { stickerFileName } from './sticker';

it("the file name contains the plate, without characters that file names can't contain", () => {
  expect(stickerFileName('KA-01 AB/1234')).toBe('sticker-KA-01AB1234');
  expect(stickerFileName('../../أ ب ح ١٢٣٤')).toBe('sticker-أبح١٢٣٤');
  expect(stickerFileName(null)).toBe('sticker-');
});
