import { inject, Injectable } from '@angular/core';
import { openAnswer } from '#core/screen/device';
import { UtilService } from '#core/messages/util';
import { ReportedError } from './busy';
import { LoaderService } from './loader';

/** A file or its address, which some answers hold as a member. One without a body is read as an empty record. */
type Answer = string | Blob | { link?: string } | undefined;

/** Opens in a window of its own what is still asked for. When nothing comes, the user is told so. */
@Injectable({ providedIn: 'root' })
export class OpenerService {
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);

  /** Called within a press, before anything is awaited: see `openAnswer`. `missing` is also said when the backend refuses. */
  async open(requested: Promise<Answer>, missing?: string): Promise<void> {
    await openAnswer(this.find(requested, missing));
  }

  /** Asks for what only a later press opens. */
  async find(requested: Promise<Answer>, missing?: string): Promise<string | Blob> {
    try {
      const answer = await this.loader.during(requested);
      const found = typeof answer === 'string' || answer instanceof Blob ? answer : answer?.link;
      if (found) return found;
      if (!missing) await this.util.presentToast('There is nothing to open. Please try again later');
      throw new ReportedError('nothing to open', 404);
    } catch (error) {
      // without a connection nobody knows
      const isLost = error instanceof ReportedError && !error.status;
      if (missing && !isLost) await this.util.presentToast(missing);
      throw error;
    }
  }
}
