import { inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { OpenerService } from '#core/backend/opener';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { OrderService } from '#backend/order.service';
import { fileName } from '#rules/files/file-name';
import { opensOutside } from '#rules/files/outside';
import { withUploadTime } from '#rules/files/picture-rules';

/** The texts that are sent with a shared document. */
export interface ShareTexts {
  message: string;
  subject: string;
}

/** PDF files contain this near the beginning, sometimes after other bytes. */
const PDF_SIGNATURE = '%PDF';

/** The file store isn't part of the backend, so the session isn't sent to it. */
const fetchFrom = (link: string, options?: RequestInit) =>
  fetch(link, { credentials: 'omit', signal: AbortSignal.timeout(20_000), ...options });
const fetchFile = (link: string) => fetchFrom(link).then((response) => (response.ok ? response.blob() : undefined));

/**
 * The PDF file, or its link if the browser can open it but the store doesn't let other sites read it. Undefined if it isn't a PDF file or
 * can't be fetched.
 */
async function printable(link: string): Promise<string | Blob | undefined> {
  const file = await fetchFile(link).catch(() =>
    fetchFrom(link, { method: 'HEAD', mode: 'no-cors' }).then(
      () => link,
      () => undefined,
    ),
  );
  if (!(file instanceof Blob)) return file;
  return (await file.slice(0, 1024).text()).includes(PDF_SIGNATURE) ? new Blob([file], { type: 'application/pdf' }) : undefined;
}

/** The files behind links that other devices can't open. Undefined if they can, or if the browser can't share files. */
async function filesToShare(links: readonly string[]): Promise<File[] | undefined> {
  if (!('canShare' in navigator) || links.every(opensOutside)) return undefined;
  const files = await Promise.all(
    links.map(async (link) => {
      const file = await fetchFile(link);
      if (!file) throw new Error(`${link} can't be fetched`);
      return new File([file], fileName(link), { type: file.type });
    }),
  );
  return navigator.canShare({ files }) ? files : undefined;
}

/** Over http, only the browser's older way to copy exists. */
async function copyText(value: string): Promise<boolean> {
  const { clipboard } = navigator as Partial<Navigator>;
  if (clipboard)
    return clipboard.writeText(value).then(
      () => true,
      () => false,
    );
  const field = document.createElement('textarea');
  field.value = value;
  document.body.append(field);
  field.select();
  const isCopied = document.execCommand('copy');
  field.remove();
  return isCopied;
}

/** Prints, copies and shares documents, which are stored as files with a link. */
@Injectable({ providedIn: 'root' })
export class DocumentService {
  private readonly backend = inject(OrderService);
  private readonly util = inject(UtilService);
  private readonly loader = inject(LoaderService);
  private readonly opener = inject(OpenerService);

  /** Opens the document in a new window, where the browser can print it. With the link alone, many stores would only download the file. */
  readonly print = userAction((link: string) =>
    this.opener.open(printable(link), text("The document can't be downloaded. Please try again")),
  );

  readonly copy = userAction(async (link: string) => {
    const copied = await copyText(link);
    await this.util.presentToast(copied ? text('Link copied to clipboard') : text('Error copying'), copied ? 'done' : 'warning');
  });

  /** Shares a link to the document, or the document itself. */
  readonly share = userAction((link: string, texts: ShareTexts) =>
    this.shareLinks([link], texts, async (message) => ({
      // some apps append the link directly to the text
      text: `${message}\n`,
      url: await this.backend.createShortenUrl(link),
    })),
  );

  /** Shares links to stored pictures, each with the time of its upload, or the pictures themselves. */
  readonly sharePictures = userAction((addresses: readonly string[], texts: ShareTexts) =>
    this.shareLinks(addresses, texts, async (message) => {
      const links = await Promise.all(addresses.map((address) => this.backend.getShortLink(address)));
      const list = links.map((link, index) => `${withUploadTime(link, addresses[index]!)}, `).join('');
      return { text: `${message}\n${list}` };
    }),
  );

  /** `withLinks` returns what is shared if other devices can open the links. */
  private async shareLinks(
    links: readonly string[],
    { message, subject }: ShareTexts,
    withLinks: (message: string) => Promise<ShareData>,
  ): Promise<void> {
    const prepare = async () => {
      const files = await filesToShare(links);
      return { title: t(subject), ...(files ? { files } : await withLinks(t(message))) };
    };
    try {
      await navigator.share(await this.loader.during(prepare()));
    } catch (error) {
      const isCancelled = error instanceof DOMException && error.name === 'AbortError';
      if (!isCancelled) await this.util.presentToast("Can't share. Please download and then share");
    }
  }
}
