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
  /** The name of a `CsvKind`. By default "parts". */
  type: string;
  customerId?: number;
  vendorId?: number;
  /** The name of the customer or vendor. */
  name?: string;
}
export type PartChoice = 'PART' | 'TYRE';
export interface ReadFile {
  file_to_upload: string;
  file_name: string;
}
interface UploadOptions {
  /** The kinds whose files contain either parts or tyres. The user is asked which, because the file doesn't say. */
  partTypeKinds: readonly CsvKind[];
  requests: Partial<Record<CsvKind, (file: ReadFile, parts: PartChoice) => Promise<CsvUpload>>>;
}

const TYRE = text('Tyre');

/** Checks a CSV file and uploads it. The pages differ in the requests that they use. */
export class CsvUploadModel {
  private readonly opener = inject(OpenerService);
  private readonly util = inject(UtilService);
  readonly kind: CsvKind | undefined;
  readonly owner: PriceOwner;
  readonly file = signal<File | undefined>(undefined);

  constructor(
    private readonly page: PageRef<CsvUploadParams, CsvUpload>,
    private readonly options: UploadOptions,
  ) {
    const { type, customerId: customer_id, vendorId: vendor_id } = page.params;
    this.kind = kindOf(type);
    this.owner = { customer_id, vendor_id };
  }

  /** If the user closes the file chooser without a choice, the previous file is kept. */
  choose(file: File | null | undefined): void {
    if (file) this.file.set(file);
  }

  readonly upload = userAction(async () => {
    const { kind, options } = this;
    const file = this.file();
    const send = kind && options.requests[kind];
    if (!send) return this.util.presentToast("Files of this type can't be uploaded");
    const fileError = errorOf(file);
    if (fileError || !file) return this.util.presentToast(fileError!);
    const parts = options.partTypeKinds.includes(kind) ? await this.choosePartType(text('Please choose part type to upload')) : 'PART';
    if (!parts) return;
    // browsers can't read a file that was changed after it was chosen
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

  /** `atOnce` is called within the user's click, so that it may open a window. */
  async choosePartType(
    question: string,
    parts: string = text('Part and battery'),
    atOnce?: (parts: PartChoice) => unknown,
  ): Promise<PartChoice | undefined> {
    const choiceOf = (answer: string) => (answer === TYRE ? 'TYRE' : 'PART');
    const answer = await this.util.decide(question, [parts, TYRE], '', '', (choice) => atOnce?.(choiceOf(choice)));
    return answer ? choiceOf(answer) : undefined;
  }

  /** Opens a sample file to fill in. */
  async openSample(address: string): Promise<void> {
    openLink(address);
    await this.explainHeaders();
  }
  /** Opens a file with the current data. */
  async openTable(requested: Promise<{ link: string }>): Promise<void> {
    await this.opener.open(requested);
    await this.explainHeaders();
  }
  private readonly explainHeaders = () => this.util.alert('', 'Please keep the headers of the sample file.', 'OK');
}
