// What the backend takes as a picture, and how small a picture travels.

import { uploadMoment } from '#core/words/dates';

const MAX_SIDE_PX = 1024;
const MEBIBYTE = 1024 * 1024;
const MAX_FILE_KB = 5000;

/** Of a file's name. Cameras write ".JPG". */
export const checkExtension = (extension = '') => ['jpg', 'jpeg', 'png'].includes(extension.toLowerCase());

export const isPicture = (file: Blob) => file.type.startsWith('image/') && checkExtension(file.type.slice('image/'.length));

/** How a stored picture's name ends: a JPEG as it was named itself, in small letters. */
export const endingOf = (picture: Blob) =>
  picture instanceof File && /\.jpg$/i.test(picture.name) && picture.type === 'image/jpeg' ? 'jpg' : picture.type.slice('image/'.length);

/** A picture itself, in place of the address of a stored one. */
export const isPictureData = (source: string) => source.startsWith('data:image/');

export const imageFileSizeExceed = (file: Blob) => Math.round(file.size / 1024) > MAX_FILE_KB;

export function travelSize(width: number, height: number, longest = MAX_SIDE_PX) {
  const scaled = (side: number) => Math.max(1, Math.round(side * Math.min(1, longest / Math.max(width, height))));
  return { width: scaled(width), height: scaled(height) };
}

/** From 0 to 1, for an encoder. The heavier a file from a desktop, the harder it is pressed. */
export const travelQuality = (bytes: number) => (bytes > MEBIBYTE ? MEBIBYTE / bytes : 0.7);

/** Stored pictures carry the moment of their upload in their name: "photo_1712345678901.jpeg". */
export function withUploadTime(link: string, address: string): string {
  const [, moment] = /_(\d{12,14})\.[^./]*$/.exec(address) ?? [];
  return moment ? `${link} (${uploadMoment(Number(moment))})` : link;
}
