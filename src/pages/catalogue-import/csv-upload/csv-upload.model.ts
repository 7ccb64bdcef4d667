import { inject, signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { OpenerService } from '#core/backend/opener';
import { openLink } from '#core/screen/device';
import type { PageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import type { CsvUpload, PriceOwner } from '#backend/catalogue-csv';
import { base64 } from '#rules/files/base64';
import { errorOf, kindOf, type CsvKind } from './kinds';

export interface CsvUploadParams {
  /** What the file holds: a kind's name. Parts, unless said. */
  type: string;
  customerId?: number;
  vendorId?: number;
  /** Of the customer or vendor. */
  name?: string;
}
export type PartChoice = 'PART' | 'TYRE';
export interface ReadFile {
  file_to_upload: string;
  file_name: string;
}
interface Way {
  /** The kinds whose files hold either parts or tyres: nobody can tell from the file. */
  asks: readonly CsvKind[];
  sends: Partial<Record<CsvKind, (file: ReadFile, parts: PartChoice) => Promise<CsvUpload>>>;
}

const TYRE = text('Tyre');

/** A file on its way to the backend: chosen, checked, read and sent once. The screens differ in where they send it. */
export class CsvUploadModel {
  private readonly opener = inject(OpenerService);
  private readonly util = inject(UtilService);
  readonly kind: CsvKind | undefined;
  readonly owner: PriceOwner;
  readonly file = signal<File | undefined>(undefined);

  constructor(
    private readonly page: PageRef<CsvUploadParams, CsvUpload>,
    private readonly way: Way,
  ) {
    const { type, customerId: customer_id, vendorId: vendor_id } = page.params;
    this.kind = kindOf(type);
    this.owner = { customer_id, vendor_id };
  }

  /** Who closes the chooser without a file keeps the former one. */
  choose(file: File | null | undefined): void {
    if (file) this.file.set(file);
  }

  readonly upload = userAction(async () => {
    const { kind, way } = this;
    const file = this.file();
    const send = kind && way.sends[kind];
    if (!send) return this.util.presentToast("Files of this kind can't be uploaded");
    const fault = errorOf(file);
    if (fault || !file) return this.util.presentToast(fault!);
    const parts = way.asks.includes(kind) ? await this.choosePartType(text('Please choose part type to upload')) : 'PART';
    if (!parts) return;
    // browsers don't read a file again that was put right since
    const file_to_upload = await base64(file).catch(() => undefined);
    if (file_to_upload === undefined) return this.util.presentToast('The file was changed or moved. Please choose it again');
    if (!file_to_upload) return this.util.presentToast('Empty file');
    const stored = await send({ file_to_upload, file_name: file.name }, parts).catch(async (error: unknown) => {
      if (kind !== 'services') await this.util.presentToast("The columns of this file don't match the sample.");
      throw error;
    });
    void this.util.presentToast('file uploaded successfully', 'done');
    this.page.close(stored);
    void this.util.alert('', 'File uploaded successfully, please check after 15 minutes');
  });

  /** `atOnce` opens a window. */
  async choosePartType(
    question: string,
    parts: string = text('Part and battery'),
    atOnce?: (parts: PartChoice) => unknown,
  ): Promise<PartChoice | undefined> {
    const choiceOf = (answer: string) => (answer === TYRE ? 'TYRE' : 'PART');
    const answer = await this.util.decide(question, [parts, TYRE], '', '', (way) => atOnce?.(choiceOf(way)));
    return answer ? choiceOf(answer) : undefined;
  }

  /** Opens a table to fill in. */
  async openSample(address: string): Promise<void> {
    openLink(address);
    await this.explainHeaders();
  }
  /** Opens a table that holds what is known at present. */
  async openTable(requested: Promise<{ link: string }>): Promise<void> {
    await this.opener.open(requested);
    await this.explainHeaders();
  }
  private readonly explainHeaders = () => this.util.alert('', 'Please keep the headers of the sample file.', 'OK');
}
