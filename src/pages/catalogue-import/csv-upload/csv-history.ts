import { inject } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { openLink } from '#core/screen/device';
import type { PageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { CsvService, type CsvUpload } from '#backend/catalogue-csv';
import type { CsvType } from '#backend/words';
import { CsvUploadModel, type CsvUploadParams, type PartChoice, type ReadFile } from './csv-upload.model';
import type { CsvKind } from './kinds';

export interface HistoryParams extends CsvUploadParams {
  heading: string;
}
/** Something that the backend mails. */
interface Mailing {
  text: string;
  /** Gives false when the user thinks better of it. */
  ask: () => Promise<unknown>;
  asked: string;
}

/** What the pages have in common that upload a table for several garages. Each has words of its own for the mailing of all services. */
export function csvHistory(page: PageRef<HistoryParams, CsvUpload>, services: Pick<Mailing, 'text' | 'asked'>) {
  const csv = inject(CsvService);
  const util = inject(UtilService);
  const { garage_id, group_id } = inject(StorageService).garage;
  const { customerId: customer_id = 0, vendorId: vendor_id = 0, heading = text('CSV upload history') } = page.params;

  const as =
    (csv_type: CsvType, whose: { customer_id?: number; vendor_id?: number } = {}) =>
    (file: ReadFile) =>
      csv.uploadCsv({ ...file, garage_id, garage_ids: [garage_id], csv_type, ...whose });
  const asAnswered = (file: ReadFile, parts: PartChoice) => as(parts)(file);
  const upload = new CsvUploadModel(page, {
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
  const { kind } = upload;

  const chooseSampleType = (atOnce?: (parts: PartChoice) => unknown) =>
    upload.choosePartType(text('Choose the part type for the sample CSV file'), undefined, atOnce);
  const mail = async ({ ask, asked }: Pick<Mailing, 'ask' | 'asked'>) => {
    if ((await ask()) !== false) await util.presentToast(asked, 'done');
  };
  const samples: Record<CsvKind, () => unknown> = {
    parts: () =>
      chooseSampleType((parts) => upload.openSample(parts === 'TYRE' ? settings.TYRE_PART_SAMPLE_CSV_URL : settings.PART_SAMPLE_CSV_URL)),
    inventory: () =>
      mail({
        ask: async () => {
          const part_type = await chooseSampleType();
          return !!part_type && csv.getSampleCsvReportForPart(garage_id, { including_non_inventory: false, part_type });
        },
        asked: text('The table is on its way to your email.'),
      }),
    services: () => upload.openSample(settings.SERVICE_SAMPLE_CSV_URL),
    custom_part_pricing: () => upload.openTable(csv.customerPartCsvDownload(garage_id, customer_id)),
    custom_service_pricing: () => upload.openTable(csv.customerServiceCsvDownload(garage_id, customer_id)),
    vendor_pricing: () => upload.openTable(csv.getVendorCSV(garage_id, vendor_id)),
    outsource_work_history: () => openLink(settings.OUTSOURCED_SAMPLE_CSV_URL),
  };

  /** Tables of the garage's present data. */
  const mailings: Partial<Record<CsvKind, Mailing>> = {
    services: { ask: () => csv.getSampleCsvReportForService(garage_id), ...services },
    parts: {
      text: text('Download part master CSV'),
      ask: async () => {
        const part_type = await upload.choosePartType(text('Please choose part type'), text('Part and battery'));
        return !!part_type && csv.getSampleCsvReportForPart(garage_id, { including_non_inventory: true, part_type });
      },
      asked: text('The table is on its way to your email.'),
    },
    inventory: {
      text: text('Download inventory CSV'),
      ask: () => csv.getSampleCsvReportForPart(garage_id, { including_inventory: false }),
      asked: text('The table is on its way to your email.'),
    },
  };
  return {
    heading,
    upload,
    sample: userAction(() => kind && samples[kind]()),
    mailing: kind && mailings[kind],
    showOptions: userAction((mailing: Mailing) =>
      util.actions('CSV options', [{ text: mailing.text, icon: 'download', run: () => mail(mailing) }]),
    ),
  };
}
