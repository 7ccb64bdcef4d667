import { inject, Injectable } from '@angular/core';
import { isHandheld } from '#core/screen/device';
import type { RequestOptions } from '#core/backend/http';
import { LoaderService } from '#core/backend/loader';
import { text } from '#core/words/text';
import { mixin } from '#backend/backend-service';
import { Files, type FileUploadRequest } from '#backend/files';
import { base64 } from '#rules/files/base64';
import { chooseFiles } from '#core/screen/choose-files';
import { compress } from '#rules/files/compress';
import './icons';
import { checkExtension, endingOf, imageFileSizeExceed, isPicture, uploadQuality } from '#rules/files/picture-rules';

const TYPES = 'image/png,image/jpeg';
/**
 * Photos are large files. If the quality depended on the file size, the text of a registration paper would become unreadable, and so would
 * a small logo.
 */
const PHOTO_QUALITY = 0.9;

/** Lets the user choose pictures from the camera, the library or files, and uploads them. Tells the user if a picture is refused. */
@Injectable({ providedIn: 'root' })
export class UploadService extends mixin(Files) {
  private readonly loader = inject(LoaderService);

  /**
   * A picture that is ready to be shown and uploaded. `longest` limits its longer side, in pixels. Undefined if the user has chosen none or
   * it was refused.
   */
  async pickPicture(longest?: number): Promise<File | undefined> {
    return (await this.pickPictures(1, longest))[0];
  }

  async pickPictures(maxCount: number, longest?: number): Promise<File[]> {
    const files = await (isHandheld() ? this.chooseSource(maxCount > 1) : chooseFiles({ accept: TYPES, multiple: maxCount > 1 }));
    if (files.length > maxCount) {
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

  /** Returns the address of the stored picture. Undefined if the picture is too large. */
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
    await this.util.showActions(
      text('Select image source'),
      [
        { text: text('Load from library'), icon: 'image', immediate: true, run: () => (chosen = chooseFiles({ accept: TYPES, multiple })) },
        {
          text: text('Use camera'),
          icon: 'camera',
          immediate: true,
          run: () => (chosen = chooseFiles({ accept: 'image/*', camera: true })),
        },
      ],
      'Cancel',
    );
    return chosen;
  }

  private async prepare(file: File, longest?: number): Promise<File | undefined> {
    const fromPhone = isHandheld();
    if (!isPicture(file)) return void (await this.util.alert('', 'Please select file type JPEG/JPG/PNG'));
    if (!file.size) return void (await this.util.presentToast('Empty file'));
    // phones choose the names of their pictures themselves, so these aren't checked
    if (!fromPhone && !checkExtension(file.name.split('.').at(-1))) return void (await this.util.presentToast('Unsupported file format'));
    try {
      return await this.loader.during(compress(file, fromPhone || longest ? PHOTO_QUALITY : uploadQuality(file.size), longest));
    } catch {
      return void (await this.util.presentToast('The image could not be loaded.'));
    }
  }
}

/** Uploads the pictures of purchases. */
@Injectable({ providedIn: 'root' })
export class ObjectUploadService extends UploadService {
  protected override send(request: FileUploadRequest, options?: RequestOptions): Promise<string> {
    return this.uploadPurchaseFile(request, options);
  }
}
