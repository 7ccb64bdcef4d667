import { inject } from '@angular/core';
import { guard } from '../../../app/core/busy';
import { openLink } from '../../../app/core/device';
import type { PageRef } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { settings } from '../../../app/core/settings';
import { text } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { CsvService, type CsvUpload } from '../../../backend/catalogue-csv';
import type { CsvType } from '../../../backend/words';
import { CsvUploadModel, type CsvUploadParams, type PartChoice, type ReadFile } from './csv-upload.model';
import type { CsvKind } from './kinds';

export interface HistoryParams extends CsvUploadParams {
  heading: string;
}
interface Mailing {
  text: string;
  /** False: the user changed their mind. */
  ask: () => Promise<unknown>;
  asked: string;
}

const INVENTORY_ASKED = text('Request for Download Inventory CSV is successfull, Check Your Mail');

/** Uploads that are kept with what became of them, and the garage's present data as tables. */
export class CsvHistoryModel {
  private readonly csv = inject(CsvService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).get('GARAGE_INFO')!;
  readonly heading: string;
  readonly upload: CsvUploadModel;
  readonly kind: CsvKind | undefined;
  private readonly samples: Record<CsvKind, () => unknown>;

  constructor(page: PageRef<HistoryParams, CsvUpload>) {
    const { csv } = this;
    const { garage_id, group_id } = this.garage;
    const { customerId: customer_id = 0, vendorId: vendor_id = 0, heading = text('Csv Upload History') } = page.params;
    this.heading = heading;

    const as = (csv_type: CsvType, whose: { customer_id?: number; vendor_id?: number } = {}) => {
      return (file: ReadFile) => csv.uploadCsv({ ...file, garage_id, garage_ids: [garage_id], csv_type, ...whose });
    };
    const asAnswered = (file: ReadFile, parts: PartChoice) => as(parts)(file);
    this.upload = new CsvUploadModel(page, {
      asks: ['parts', 'inventory'],
      sends: {
        parts: asAnswered,
        inventory: asAnswered,
        services: as('SERVICE'),
        custom_part_pricing: as('CUSTOMER_PART_PRICE', { customer_id }),
        custom_service_pricing: as('CUSTOMER_SERVICE_PRICE', { customer_id }),
        vendor_pricing: as('VENDOR_PRICE', { vendor_id }),
        outsource_work_history: (file) => csv.uploadOutsourceCsv({ ...file, garage_id, group_id, csv_type: 'OUTSOURCED_WORK_HISTORY' }),
      },
    });
    this.kind = this.upload.kind;

    const { upload } = this;
    this.samples = {
      parts: async () => {
        const parts = await this.chooseSampleType();
        return parts && upload.openSample(parts === 'TYRE' ? settings.TYRE_PART_SAMPLE_CSV_URL : settings.PART_SAMPLE_CSV_URL);
      },
      inventory: () => this.mail({ ask: () => this.askForInventory(), asked: INVENTORY_ASKED }),
      services: () => upload.openSample(settings.SERVICE_SAMPLE_CSV_URL),
      custom_part_pricing: () => upload.openTable(csv.customerPartCsvDownload(garage_id, customer_id)),
      custom_service_pricing: () => upload.openTable(csv.customerServiceCsvDownload(garage_id, customer_id)),
      vendor_pricing: () => upload.openTable(csv.getVendorCSV(garage_id, vendor_id)),
      outsource_work_history: () => openLink(settings.OUTSOURCED_SAMPLE_CSV_URL),
    };
  }

  readonly sample = guard(() => this.samples[this.kind!]?.());

  private chooseSampleType(): Promise<PartChoice | undefined> {
    return this.upload.choosePartType(text('Choose Part Type for  Sample CSV file '));
  }

  private async askForInventory(): Promise<unknown> {
    const part_type = await this.chooseSampleType();
    return !!part_type && this.csv.getSampleCsvReportForPart(this.garage.garage_id, { including_non_inventory: false, part_type });
  }

  private async askForParts(): Promise<unknown> {
    const part_type = await this.upload.choosePartType(text('Please choose part type '));
    return !!part_type && this.csv.getSampleCsvReportForPart(this.garage.garage_id, { including_non_inventory: true, part_type });
  }

  /** What the backend mails of the garage's present data. */
  private readonly mailings: Partial<Record<CsvKind, Mailing>> = {
    services: {
      text: text('Download Service Master CSV'),
      ask: () => this.csv.getSampleCsvReportForService(this.garage.garage_id),
      asked: text('Request for Download Service CSV is successfull, Check Your Mail'),
    },
    parts: {
      text: text('Download Part Master CSV'),
      ask: () => this.askForParts(),
      asked: text('Request for Download Parts CSV is successfull, Check Your Mail'),
    },
    inventory: {
      text: text('Download Inventory CSV'),
      ask: () => this.csv.getSampleCsvReportForPart(this.garage.garage_id, { including_inventory: false }),
      asked: INVENTORY_ASKED,
    },
  };

  private async mail({ ask, asked }: Pick<Mailing, 'ask' | 'asked'>): Promise<void> {
    if ((await ask()) !== false) await this.util.presentToast(asked, 'done');
  }

  get mailing(): Mailing | undefined {
    return this.kind && this.mailings[this.kind];
  }

  readonly showOptions = guard((mailing: Mailing) =>
    this.util.actions('CSV options', [{ text: mailing.text, icon: 'download', run: () => this.mail(mailing) }]),
  );
}
