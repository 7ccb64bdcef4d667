import { inject, Injectable } from '@angular/core';
import { isHandheld } from '#core/screen/device';
import type { RequestOptions } from '#core/backend/http';
import { LoaderService } from '#core/backend/loader';
import { text } from '#core/words/text';
import { offers } from '#backend/backend-service';
import { Files, type FileUploadRequest } from '#backend/files';
import { base64 } from '#rules/files/base64';
import { chooseFiles } from '#core/screen/choose-files';
import { compress } from '#rules/files/compress';
import './icons';
import { checkExtension, endingOf, imageFileSizeExceed, isPicture, travelQuality } from '#rules/files/picture-rules';

const TYPES = 'image/png,image/jpeg';
/** Photos weigh megabytes: pressed by their weight, the print of a registration paper would blur, and so would a small logo. */
const PHOTO_QUALITY = 0.9;

/** Pictures on their way from camera, library or file to the backend. What is refused, the user is told here. */
@Injectable({ providedIn: 'root' })
export class UploadService extends offers(Files) {
  private readonly loader = inject(LoaderService);

  /** Ready to be shown and uploaded, with a longer side of so many pixels. Undefined when none was chosen or it was refused. */
  async pickPicture(longest?: number): Promise<File | undefined> {
    return (await this.pickPictures(1, longest))[0];
  }

  async pickPictures(most: number, longest?: number): Promise<File[]> {
    const files = await (isHandheld() ? this.chooseSource(most > 1) : chooseFiles({ accept: TYPES, multiple: most > 1 }));
    if (files.length > most) {
      await this.util.presentToast('Maximum image upload exceeded');
      return [];
    }
    const pictures: File[] = [];
    for (const file of files) {
      const picture = await this.prepare(file, longest);
      if (!picture) break;
      pictures.push(picture);
    }
    return pictures;
  }

  /** The stored picture's address. Undefined when it is too large. */
  async upload(picture: Blob, options?: RequestOptions): Promise<string | undefined> {
    if (imageFileSizeExceed(picture)) return void (await this.util.alert('File size exceeded', 'Max file size 5MB'));
    const file_to_upload = await base64(picture);
    return this.send({ extension: endingOf(picture), file_to_upload, garage_id: this.garageId }, options);
  }

  protected send(request: FileUploadRequest, options?: RequestOptions): Promise<string> {
    return this.uploadFilesV2(request, options);
  }

  private async chooseSource(multiple: boolean): Promise<File[]> {
    let chosen = Promise.resolve<File[]>([]);
    await this.util.actions(
      text('Select image source'),
      [
        { text: text('Load from library'), icon: 'image', atOnce: true, run: () => (chosen = chooseFiles({ accept: TYPES, multiple })) },
        { text: text('Use camera'), icon: 'camera', atOnce: true, run: () => (chosen = chooseFiles({ accept: 'image/*', camera: true })) },
      ],
      'Cancel',
    );
    return chosen;
  }

  private async prepare(file: File, longest?: number): Promise<File | undefined> {
    const fromPhone = isHandheld();
    if (!isPicture(file)) return void (await this.util.alert('', 'Please select file type JPEG/JPG/PNG'));
    if (!file.size) return void (await this.util.presentToast('Empty file'));
    // phones name their pictures themselves
    if (!fromPhone && !checkExtension(file.name.split('.').at(-1))) return void (await this.util.presentToast('Unsupported file format'));
    try {
      return await this.loader.during(compress(file, fromPhone || longest ? PHOTO_QUALITY : travelQuality(file.size), longest));
    } catch {
      return void (await this.util.presentToast('The image could not be loaded.'));
    }
  }
}

/** For the pictures of purchases. */
@Injectable({ providedIn: 'root' })
export class ObjectUploadService extends UploadService {
  protected override send(request: FileUploadRequest, options?: RequestOptions): Promise<string> {
    return this.uploadPurchaseFile(request, options);
  }
}
