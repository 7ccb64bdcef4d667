import { expect, it } from 'vitest';
import { checkExtension, endingOf, imageFileSizeExceed, isPicture, uploadQuality, uploadSize } from './picture-rules';

const file = (type: string, size = 1) => new Blob([new Uint8Array(size)], { type });

it.each([
  ['image/jpeg', true],
  ['image/png', true],
  ['image/gif', false],
  ['image/svg+xml', false],
  ['application/jpeg', false],
  ['', false],
])('accepts a file of type "%s": %s', (type, isAccepted) => expect(isPicture(file(type))).toBe(isAccepted));

it('accepts file extensions in lower and upper case', () => {
  expect(['jpg', 'jpeg', 'png', 'JPG', 'gif', undefined].filter(checkExtension)).toEqual(['jpg', 'jpeg', 'png', 'JPG']);
});

it.each([
  ['IMG_0001.JPG', 'image/jpeg', 'jpg'],
  ['photo.jpeg', 'image/jpeg', 'jpeg'],
  ['1000.jpg', 'image/png', 'png'],
])('stores "%s" of type %s as "%s"', (name, type, ending) => expect(endingOf(new File([], name, { type }))).toBe(ending));

it.each([
  [4000, 3000, 1024, 768],
  [3000, 4000, 768, 1024],
  [1024, 800, 1024, 800],
  [20000, 3, 1024, 1],
])('scales a picture of %i × %i pixels to %i × %i', (width, height, sentWidth, sentHeight) =>
  expect(uploadSize(width, height)).toEqual({ width: sentWidth, height: sentHeight }),
);

it.each([
  [1048576, 0.7],
  [2 * 1048576, 0.5],
])('encodes a file of %i bytes with quality %f', (bytes, quality) => expect(uploadQuality(bytes)).toBe(quality));

it('refuses more than 5000 KB', () => {
  expect(imageFileSizeExceed(file('image/png', 5_120_511))).toBe(false);
  expect(imageFileSizeExceed(file('image/png', 5_120_512))).toBe(true);
});
