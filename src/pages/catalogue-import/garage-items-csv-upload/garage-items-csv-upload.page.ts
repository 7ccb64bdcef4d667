import { Component, inject } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { CsvService, type CsvUpload } from '#backend/catalogue-csv';
import { CsvUploadComponent } from '../csv-upload/csv-upload.component';
import { CsvUploadModel, type CsvUploadParams, type PartChoice } from '../csv-upload/csv-upload.model';
import type { CsvKind } from '../csv-upload/kinds';

const TITLES: Partial<Record<CsvKind, string>> = {
  parts: text('Parts CSV upload'),
  services: text('Services CSV upload'),
  inventory: text('Inventory CSV upload'),
};

/** Uploads a CSV file. Each kind of file has its own request. */
@Component({
  imports: [CsvUploadComponent, HeaderComponent],
  template: `
    <app-header [headerTitle]="t(title)" [subtitle]="page.params.name" />
    <app-csv-upload isPlain [upload]="upload" [sample]="sample" />
  `,
})
export default class GarageItemsCsvUploadPage {
  readonly page = pageRef<CsvUploadParams & { garageId: number }, CsvUpload>();
  private readonly csv = inject(CsvService);
  private readonly ownGarage = inject(StorageService).garage.garage_id;
  private readonly garage = this.page.params.garageId ?? this.ownGarage;
  private readonly customer = this.page.params.customerId ?? 0;
  private readonly vendor = this.page.params.vendorId ?? 0;
  readonly t = t;

  readonly upload = new CsvUploadModel(this.page, {
    partTypeKinds: ['vendor_pricing'],
    requests: {
      parts: (file) => this.csv.uploadPartsCsv(file.file_to_upload, file.file_name),
      services: (file) => this.csv.uploadServicesCsv(file.file_to_upload, file.file_name),
      inventory: (file) => this.csv.uploadPartsInventoryCsv(file.file_to_upload, file.file_name),
      custom_part_pricing: (file) => this.csv.uploadCustomerPartCsv({ garage_id: this.garage, ...file, customer_id: this.customer }),
      custom_service_pricing: (file) => this.csv.uploadCustomerServiceCsv({ garage_id: this.garage, ...file, customer_id: this.customer }),
      vendor_pricing: (file, csv_type) => {
        const owner = { garage_id: this.garage, vendor_id: this.vendor, csv_type, garage_ids: [this.ownGarage] };
        return this.csv.uploadVendorCSVFile({ ...file, ...owner });
      },
    },
  });
  readonly title = (this.upload.kind && TITLES[this.upload.kind]) ?? text('CSV upload');

  private readonly openVendorTable = userAction((parts: PartChoice) =>
    this.upload.openTable(this.csv.getVendorCSV(this.garage, this.vendor, parts)),
  );
  private readonly samples: Partial<Record<CsvKind, () => Promise<unknown>>> = {
    parts: () => this.upload.openSample(settings.PARTS_SAMPLE_FILE_URL),
    services: () => this.upload.openSample(settings.SERVICES_SAMPLE_FILE_URL),
    inventory: () => this.upload.openTable(this.csv.downloadSampleCsv()),
    custom_part_pricing: () => this.upload.openTable(this.csv.customerPartCsvDownload(this.garage, this.customer)),
    custom_service_pricing: () => this.upload.openTable(this.csv.customerServiceCsvDownload(this.garage, this.customer)),
    vendor_pricing: () => this.upload.choosePartType(text('Please choose part type to upload'), undefined, this.openVendorTable),
  };
  readonly sample = userAction(() => this.samples[this.upload.kind!]?.());
}
