// Which pictures the backend accepts, and how much they are compressed for the upload.

import { uploadMoment } from '#core/words/dates';

const MAX_SIDE_PX = 1024;
const MEBIBYTE = 1024 * 1024;
const MAX_FILE_KB = 5000;

/** Checks the extension of a file name. Cameras write ".JPG". */
export const checkExtension = (extension = '') => ['jpg', 'jpeg', 'png'].includes(extension.toLowerCase());

export const isPicture = (file: Blob) => file.type.startsWith('image/') && checkExtension(file.type.slice('image/'.length));

/** The extension of the stored picture. JPEG files named ".jpg" keep that extension, in lower case. */
export const endingOf = (picture: Blob) =>
  picture instanceof File && /\.jpg$/i.test(picture.name) && picture.type === 'image/jpeg' ? 'jpg' : picture.type.slice('image/'.length);

/** Whether the source is a picture itself, as a data URL, and not the address of a stored one. */
export const isPictureData = (source: string) => source.startsWith('data:image/');

export const imageFileSizeExceed = (file: Blob) => Math.round(file.size / 1024) > MAX_FILE_KB;

export function uploadSize(width: number, height: number, longest = MAX_SIDE_PX) {
  const scaled = (side: number) => Math.max(1, Math.round(side * Math.min(1, longest / Math.max(width, height))));
  return { width: scaled(width), height: scaled(height) };
}

/** From 0 to 1, for the encoder. Used for files from desktops: the larger the file, the lower the quality. */
export const uploadQuality = (bytes: number) => (bytes > MEBIBYTE ? MEBIBYTE / bytes : 0.7);

/** Adds the time of the upload to a link. The names of stored pictures contain it: "photo_1712345678901.jpeg". */
export function withUploadTime(link: string, address: string): string {
  const [, moment] = /_(\d{12,14})\.[^./]*$/.exec(address) ?? [];
  return moment ? `${link} (${uploadMoment(Number(moment))})` : link;
}
