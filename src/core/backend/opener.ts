import { inject, Injectable } from '@angular/core';
import { openWhenLoaded } from '#core/screen/device';
import { UtilService } from '#core/messages/util';
import { ReportedError } from './busy';
import { LoaderService } from './loader';

/** A file, its URL, or an object that contains the URL. An empty response is read as an empty object. */
type FileResponse = string | Blob | { link?: string } | undefined;

/** Requests a file or its URL and opens it in a new window. Tells the user if there is none. */
@Injectable({ providedIn: 'root' })
export class OpenerService {
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);

  /**
   * Must be called directly in the handler of a tap, before any `await`, see `openWhenLoaded`. `missing` is the message if there is no file
   * or the backend refuses.
   */
  async open(requested: Promise<FileResponse>, missing?: string): Promise<void> {
    await openWhenLoaded(this.load(requested, missing));
  }

  /** Only requests the file or URL. The user opens it later with another tap. */
  async load(requested: Promise<FileResponse>, missing?: string): Promise<string | Blob> {
    try {
      const response = await this.loader.during(requested);
      const found = typeof response === 'string' || response instanceof Blob ? response : response?.link;
      if (found) return found;
      if (!missing) await this.util.presentToast('There is nothing to open. Please try again later');
      throw new ReportedError('nothing to open', 404);
    } catch (error) {
      // without a connection, it isn't known whether the file is missing
      const isLost = error instanceof ReportedError && !error.status;
      if (missing && !isLost) await this.util.presentToast(missing);
      throw error;
    }
  }
}
