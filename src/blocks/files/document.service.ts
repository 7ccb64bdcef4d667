import { inject, Injectable } from '@angular/core';
import { guard } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { OpenerService } from '#core/backend/opener';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { OrderService } from '#backend/order.service';
import { fileName } from '#rules/files/file-name';
import { withUploadTime } from '#rules/files/picture-rules';

/** What goes along with a link to a document that is handed on. */
export interface Covering {
  message: string;
  subject: string;
}

/** What stands at the beginning of each such file, though others may put something before it. */
const PDF_MARK = '%PDF';

/** The store is no part of the backend, so the session isn't sent along. */
const fetchFrom = (link: string, options?: RequestInit) =>
  fetch(link, { credentials: 'omit', signal: AbortSignal.timeout(20_000), ...options });
const fetchFile = (link: string) => fetchFrom(link).then((response) => (response.ok ? response.blob() : undefined));

/** The document itself, or its address where the store shows it to people but to no other site. */
async function printable(link: string): Promise<string | Blob | undefined> {
  const file = await fetchFile(link).catch(() =>
    fetchFrom(link, { method: 'HEAD', mode: 'no-cors' }).then(
      () => link,
      () => undefined,
    ),
  );
  if (!(file instanceof Blob)) return file;
  return (await file.slice(0, 1024).text()).includes(PDF_MARK) ? new Blob([file], { type: 'application/pdf' }) : undefined;
}

/** The files behind links that open on no other device. Undefined if other devices can open the links, or if the browser shares no files. */
async function filesToShare(links: readonly string[]): Promise<File[] | undefined> {
  if (links.some((link) => link.startsWith('https:'))) return undefined;
  const blobs = await Promise.all(links.map((link) => fetchFile(link).catch(() => undefined)));
  const files = blobs.flatMap((blob, index) => (blob ? new File([blob], fileName(links[index]!), { type: blob.type }) : []));
  return files.length === links.length && 'canShare' in navigator && navigator.canShare({ files }) ? files : undefined;
}

/** Documents lie as files at an address of their own: here they are printed, copied and handed on. */
@Injectable({ providedIn: 'root' })
export class DocumentService {
  private readonly backend = inject(OrderService);
  private readonly util = inject(UtilService);
  private readonly loader = inject(LoaderService);
  private readonly opener = inject(OpenerService);

  /** Opens the document in a window of its own, where the browser prints. Many stores would only offer it to be saved. */
  readonly print = guard((link: string) => this.opener.open(printable(link), text("The document can't be fetched. Please try again")));

  readonly copy = guard(async (link: string) => {
    const copied = await navigator.clipboard.writeText(link).then(
      () => true,
      () => false,
    );
    await this.util.presentToast(copied ? text('Link copied to clipboard') : text('Error copying'), copied ? 'done' : 'warning');
  });

  /** Shares a link to the document, or the document itself. */
  readonly share = guard(async (link: string, { message, subject }: Covering) => {
    const title = t(subject);
    const files = await this.loader.during(filesToShare([link]));
    if (files) return this.handOn(() => ({ title, files }));
    const url = await this.loader.during(this.backend.createShortenUrl(link));
    // some apps put the address right behind the text
    await this.handOn(() => ({ title, text: `${t(message)}\n`, url }));
  });

  /** Shares links to stored pictures, each with the time of its upload, or the pictures themselves. */
  readonly sharePictures = guard(async (addresses: readonly string[], { message, subject }: Covering) => {
    const title = t(subject);
    const files = await this.loader.during(filesToShare(addresses));
    if (files) return this.handOn(() => ({ title, files }));
    await this.handOn(async () => {
      const links = await this.loader.during(Promise.all(addresses.map((one) => this.backend.getShortLink(one))));
      const list = links.map((link, index) => `${withUploadTime(link, addresses[index]!)}, `).join('');
      return { title, text: `${t(message)}\n${list}` };
    });
  });

  private async handOn(what: () => ShareData | Promise<ShareData>): Promise<void> {
    try {
      await navigator.share(await what());
    } catch (error) {
      const isCancelled = error instanceof DOMException && error.name === 'AbortError';
      if (!isCancelled) await this.util.presentToast("Can't share. Please download and then share");
    }
  }
}
