import { uploadSize } from './picture-rules';

/** Scales a picture down for the upload, turns it upright and keeps its type. Throws if the file isn't a picture. */
export async function compress(file: File, quality: number, longest?: number): Promise<File> {
  const image = new Image();
  image.src = URL.createObjectURL(file);
  try {
    await image.decode();
    const canvas = Object.assign(document.createElement('canvas'), uploadSize(image.naturalWidth, image.naturalHeight, longest));
    const context = canvas.getContext('2d')!;
    context.imageSmoothingQuality = 'high';
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    const drawn = await new Promise<Blob | null>((done) => canvas.toBlob(done, file.type, quality));
    if (!drawn) throw new Error('The picture could not be drawn');
    return new File([drawn], file.name, { type: drawn.type });
  } finally {
    URL.revokeObjectURL(image.src);
  }
}
