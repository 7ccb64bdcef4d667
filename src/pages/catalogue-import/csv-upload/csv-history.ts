import { inject } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { openLink } from '#core/screen/device';
import type { PageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { CsvService, type CsvUpload } from '#backend/catalogue-csv';
import type { CsvType } from '#backend/value-types';
import { CsvUploadModel, type CsvUploadParams, type PartChoice, type ReadFile } from './csv-upload.model';
import type { CsvKind } from './kinds';

export interface HistoryParams extends CsvUploadParams {
  heading: string;
}
/** A file that the backend sends by email. */
interface Mailing {
  text: string;
  /** Requests the file. Returns false if the user cancels. */
  request: () => Promise<unknown>;
}

/** Shared by the two pages that upload a CSV file and list previous uploads. */
export function csvHistory(page: PageRef<HistoryParams, CsvUpload>) {
  const csv = inject(CsvService);
  const util = inject(UtilService);
  const { garage_id, group_id } = inject(StorageService).garage;
  const { customerId: customer_id = 0, vendorId: vendor_id = 0, heading = text('CSV upload history') } = page.params;

  const uploadAs =
    (csv_type: CsvType, owner: { customer_id?: number; vendor_id?: number } = {}) =>
    (file: ReadFile) =>
      csv.uploadCsv({ ...file, garage_id, garage_ids: [garage_id], csv_type, ...owner });
  const uploadParts = (file: ReadFile, parts: PartChoice) => uploadAs(parts)(file);
  const upload = new CsvUploadModel(page, {
    partTypeKinds: ['parts', 'inventory'],
    requests: {
      parts: uploadParts,
      inventory: uploadParts,
      services: uploadAs('SERVICE'),
      custom_part_pricing: uploadAs('CUSTOMER_PART_PRICE', { customer_id }),
      custom_service_pricing: uploadAs('CUSTOMER_SERVICE_PRICE', { customer_id }),
      vendor_pricing: uploadAs('VENDOR_PRICE', { vendor_id }),
      outsource_work_history: (file) => csv.uploadOutsourceCsv({ ...file, garage_id, group_id, csv_type: 'OUTSOURCED_WORK_HISTORY' }),
    },
  });
  const { kind } = upload;

  const chooseSampleType = (atOnce?: (parts: PartChoice) => unknown) =>
    upload.choosePartType(text('Choose the part type for the sample CSV file'), undefined, atOnce);
  const mail = async (request: Mailing['request']) => {
    if ((await request()) !== false) await util.presentToast('The table is on its way to your email.', 'done');
  };
  const samples: Record<CsvKind, () => unknown> = {
    parts: () =>
      chooseSampleType((parts) => upload.openSample(parts === 'TYRE' ? settings.TYRE_PART_SAMPLE_CSV_URL : settings.PART_SAMPLE_CSV_URL)),
    inventory: () =>
      mail(async () => {
        const part_type = await chooseSampleType();
        return !!part_type && csv.getSampleCsvReportForPart(garage_id, { including_non_inventory: false, part_type });
      }),
    services: () => upload.openSample(settings.SERVICE_SAMPLE_CSV_URL),
    custom_part_pricing: () => upload.openTable(csv.customerPartCsvDownload(garage_id, customer_id)),
    custom_service_pricing: () => upload.openTable(csv.customerServiceCsvDownload(garage_id, customer_id)),
    vendor_pricing: () => upload.openTable(csv.getVendorCSV(garage_id, vendor_id)),
    outsource_work_history: () => openLink(settings.OUTSOURCED_SAMPLE_CSV_URL),
  };

  /** Files with the garage's current data. */
  const mailings: Partial<Record<CsvKind, Mailing>> = {
    services: {
      text: text('Download service master CSV'),
      request: () => csv.getSampleCsvReportForService(garage_id),
    },
    parts: {
      text: text('Download part master CSV'),
      request: async () => {
        const part_type = await upload.choosePartType(text('Please choose part type'), text('Part and battery'));
        return !!part_type && csv.getSampleCsvReportForPart(garage_id, { including_non_inventory: true, part_type });
      },
    },
    inventory: {
      text: text('Download inventory CSV'),
      request: () => csv.getSampleCsvReportForPart(garage_id, { including_inventory: false }),
    },
  };
  return {
    heading,
    upload,
    sampleText: kind === 'inventory' ? text('Download inventory CSV') : text('Download sample CSV'),
    sample: userAction(() => kind && samples[kind]()),
    mailing: kind && mailings[kind],
    showOptions: userAction((mailing: Mailing) =>
      util.showActions('CSV options', [{ text: mailing.text, icon: 'download', run: () => mail(mailing.request) }]),
    ),
  };
}
