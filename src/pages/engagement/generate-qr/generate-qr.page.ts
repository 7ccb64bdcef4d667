import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import type { Columns } from '#shared/columns';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import { RowEndDirective, TableComponent } from '#shared/table.component';
import { CustomerService } from '#backend/customer.service';
import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import { GarageService } from '#backend/garage.service';
import type { QrCodeRequest } from '#backend/vehicles';
import { UploadService } from '#blocks/files/upload.service';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import '../icons';
import { type NumberKind, WHOLE } from '#blocks/money/parse-number';

const COUNT: NumberKind = { ...WHOLE, max: 1000, limitText: text('Please enter at most 1000') };
/** In pixels. Small, because each QR code of a batch contains the whole logo. */
const LOGO_SIDE = 128;
const LOGO = GARAGE_PROPERTY_NAMES.secondary_logo;

/** Orders batches of QR codes for stickers that identify vehicles. */
@Component({
  imports: [
    HeaderComponent,
    IonButton,
    IonCard,
    IonContent,
    IonIcon,
    ListEndComponent,
    NumberFieldDirective,
    RowEndDirective,
    TableComponent,
  ],
  template: `
    <app-header [headerTitle]="t('Generate QR')">
      <ion-button [attr.aria-label]="t('Refresh')" (click)="batches.reload({ keepRows: true })">
        <ion-icon slot="icon-only" name="refresh" />
      </ion-button>
    </app-header>
    <ion-content>
      <ion-card>
        <button class="code" [attr.aria-label]="t('Choose the logo on the codes')" (click)="chooseLogo()" [disabled]="chooseLogo.busy()">
          <ion-icon name="qr-code" />
          <img alt="" [src]="logo() || 'assets/logo.svg'" />
        </button>
        <label class="vm-cell">
          <small>{{ t('Enter QR quantity') }}</small>
          <input [kind]="COUNT" [appNumber]="count()" (typed)="count.set($event)" />
        </label>
        <ion-button expand="block" fill="clear" (click)="generate()" data-stores [disabled]="generate.busy()">{{
          t('Generate QR')
        }}</ion-button>
      </ion-card>
      <h2 class="vm-group">{{ t('Download QR codes') }}</h2>
      <app-table key="qr_id" [rows]="batches.rows()" [columns]="columns">
        <ng-template [rowEnd]="columns" let-batch>
          @if (batch.zip_url; as address) {
            <ion-button size="small" fill="clear" (click)="openLink(address)">{{ t('Download QR codes') }}</ion-button>
          } @else {
            <ion-button size="small" fill="clear" (click)="prepare(batch)" [disabled]="isRequested() || prepare.busy()">
              {{ t('Request QR download') }}
            </ion-button>
          }
        </ng-template>
      </app-table>
      <app-list-end emptyIcon="qr-code" [list]="batches" [emptyText]="t('QR codes not found')" />
    </ion-content>
  `,
  styles: `
    .code {
      position: relative;
      display: block;
      margin: 0 auto;
      padding: 12px;
      background: none;
      font-size: 168px;
      line-height: 0;
      color: inherit;
    }
    .code > img {
      position: absolute;
      inset: calc(50% - 24px);
      width: 48px;
      height: 48px;
      padding: 4px;
      border-radius: var(--vm-radius);
      background: var(--vm-card);
      object-fit: contain;
    }
  `,
})
export default class GenerateQrPage {
  private readonly customers = inject(CustomerService);
  private readonly garages = inject(GarageService);
  private readonly uploads = inject(UploadService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;
  private readonly page = pageRef();
  readonly t = t;
  readonly openLink = openLink;
  readonly COUNT = COUNT;

  readonly logo = signal('');
  readonly count = signal('1');
  readonly batches = reloadingList(
    () => this.garage.garage_id,
    async (page, garageId) => {
      const { content, last } = await this.customers.getGeneratedQrCodes(garageId, page);
      return { rows: content, last };
    },
    'qr_id',
  );
  readonly columns = {
    date: { label: text('QR generated date'), value: ({ updated_at }) => localTime(updated_at, this.garage.time_zone) },
    count: { label: text('Number of QR codes'), value: ({ count }) => count, numeric: true },
  } satisfies Columns<QrCodeRequest>;
  /** The user has requested a download. Only one can be requested at a time, because the backend needs a while for it. */
  readonly isRequested = signal(false);

  constructor() {
    void this.loadLogo();
  }
  private readonly loadLogo = userAction(async () => {
    const [stored] = await this.garages.getGaragePropertyByNames(this.garage.garage_id, [LOGO]);
    this.logo.set(stored?.property_value ?? '');
  });

  generate = userAction(async () => {
    await this.customers.generateQRCode(this.garage.garage_id, Number(this.count()));
    this.page.close();
    await this.util.presentToast('QR code generated successfully', 'done');
  });

  prepare = userAction(async ({ directory, qr_id }: QrCodeRequest) => {
    await this.customers.generateQrCodeRequest(directory.replace(/\/$/, ''), this.garage.garage_id, qr_id);
    this.isRequested.set(true);
    await this.util.presentToast('The QR codes are being created. Please check again in a moment.', 'done');
  });

  chooseLogo = userAction(async () => {
    const picture = await this.uploads.pickPicture(LOGO_SIDE);
    const property_value = picture && (await this.uploads.upload(picture));
    if (!property_value) return;
    const { garage_id } = this.garage;
    // without the id of the stored property, a second one would be created
    const { id } = await this.garages.getGaragePropertyIdFromGarageProperty(garage_id, LOGO);
    const stored = await this.garages.createAndUpdateGaragePropertyV1({ id, garage_id, property_name: LOGO, property_value });
    this.logo.set(stored.property_value);
    await this.util.presentToast('Garage logo for QR code added successfully', 'done');
  });
}
