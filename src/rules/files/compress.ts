import { travelSize } from './picture-rules';

/** The picture at the size in which it travels, upright and of the same type. Fails when the file holds no picture. */
export async function compress(file: File, quality: number, longest?: number): Promise<File> {
  const image = new Image();
  image.src = URL.createObjectURL(file);
  try {
    await image.decode();
    const canvas = Object.assign(document.createElement('canvas'), travelSize(image.naturalWidth, image.naturalHeight, longest));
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
