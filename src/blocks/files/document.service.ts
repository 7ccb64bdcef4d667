import { inject, Injectable } from '@angular/core';
import { guard } from '#core/backend/busy';
import { openAnswer } from '#core/screen/device';
import { LoaderService } from '#core/backend/loader';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { OrderService } from '#backend/order.service';
import { withUploadTime } from '#rules/files/picture-rules';

/** What goes along with a link to a document that is handed on. */
export interface Covering {
  message: string;
  subject: string;
}

/** Documents lie as files at an address of their own: here they are printed, copied and handed on. */
@Injectable({ providedIn: 'root' })
export class DocumentService {
  private readonly backend = inject(OrderService);
  private readonly util = inject(UtilService);
  private readonly loader = inject(LoaderService);

  /** Opens the document in a window of its own, where the browser prints. Many stores would only offer it to be saved. */
  readonly print = guard(async (link: string) => {
    // the store is no part of the backend: the session stays here
    const fetched = fetch(link, { credentials: 'omit', signal: AbortSignal.timeout(20_000) }).then((answer) =>
      answer.ok ? answer.blob() : undefined,
    );
    const file = this.loader.during(fetched.catch(() => undefined));
    await openAnswer(file.then((found) => (found ? new Blob([found], { type: 'application/pdf' }) : link)));
  });

  readonly copy = guard(async (link: string) => {
    const copied = await navigator.clipboard.writeText(link).then(
      () => true,
      () => false,
    );
    await this.util.presentToast(copied ? text('Link copied to clipboard') : text('Error copying'), copied ? 'done' : 'warning');
  });

  readonly share = guard(async (link: string, { message, subject }: Covering) => {
    const url = await this.loader.during(this.backend.createShortenUrl(link));
    await this.handOn(() => ({ title: subject, text: message, url }));
  });

  /** Links to stored pictures, each with the time of its upload. */
  readonly sharePictures = guard((addresses: readonly string[], { message, subject }: Covering) =>
    this.handOn(async () => {
      const links = await this.loader.during(Promise.all(addresses.map((one) => this.backend.getShortLink(one))));
      const list = links.map((link, index) => `${withUploadTime(link, addresses[index]!)}, `).join('');
      return { title: subject, text: message + list };
    }),
  );

  private async handOn(what: () => ShareData | Promise<ShareData>): Promise<void> {
    try {
      await navigator.share(await what());
    } catch (error) {
      const isCancelled = error instanceof DOMException && error.name === 'AbortError';
      if (!isCancelled) await this.util.presentToast("Can't share, Please download and then share");
    }
  }
}
