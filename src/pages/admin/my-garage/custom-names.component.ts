import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { guard } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import type { CustomPart, CustomService } from '#backend/garages';
import { StartBackendService } from '#backend/start.service';
import { formatAmount } from '#rules/money/rounding';
import { NumberReader } from '#blocks/money/take-number';

/** Services and parts that the garage named itself, outside its catalogue. */
@Component({
  selector: 'app-custom-names',
  imports: [IonButton, IonCard, IonIcon, IonItem, IonLabel],
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Own services') }}</h2>
        <ion-button fill="clear" size="small" (click)="addService()" [disabled]="addService.busy()">
          <ion-icon slot="start" name="plus" />{{ t('Add new service') }}
        </ion-button>
      </div>
      @for (service of services(); track service) {
        <ion-item>
          <ion-label>
            <bdi>{{ service.service_name }}</bdi>
          </ion-label>
          <span slot="end" class="vm-amount">{{ formatAmount(service.price) }}</span>
          <ion-button slot="end" fill="clear" [attr.aria-label]="t('Delete')" (click)="deleteService(service)">
            <ion-icon slot="icon-only" name="trash" />
          </ion-button>
        </ion-item>
      }
    </ion-card>
    @if (parts().length) {
      <ion-card>
        <div class="vm-head">
          <h2>{{ t('Own parts') }}</h2>
        </div>
        @for (part of parts(); track part) {
          <ion-item>
            <ion-label>
              <bdi>{{ part.part_name }}</bdi>
            </ion-label>
            <span slot="end" class="vm-amount">{{ formatAmount(part.unit_price) }}</span>
            <ion-button slot="end" fill="clear" [attr.aria-label]="t('Delete')" (click)="deletePart(part)">
              <ion-icon slot="icon-only" name="trash" />
            </ion-button>
          </ion-item>
        }
      </ion-card>
    }
  `,
})
export class CustomNamesComponent {
  private readonly backend = inject(StartBackendService);
  private readonly util = inject(UtilService);
  private readonly numbers = inject(NumberReader);
  private readonly garage_id = inject(StorageService).get('GARAGE_INFO')?.garage_id ?? 0;
  readonly t = t;
  readonly formatAmount = formatAmount;

  readonly services = signal<CustomService[]>([]);
  readonly parts = signal<CustomPart[]>([]);

  constructor() {
    void this.load();
  }

  private readonly load = guard(async () => {
    const { garage_serives = [], garage_parts = [] } = await this.backend.getNewCustomProperty();
    this.services.set(garage_serives);
    this.parts.set(garage_parts);
  });

  /** What couldn't be saved stands in the dialog again. */
  private unsaved?: { name: string; price: string };

  addService = guard(async () => {
    const { name, price } = this.unsaved ?? {};
    const typed = await this.util.fill(
      'Add new service',
      {
        name: { type: 'text', placeholder: text('Name'), value: name },
        price: this.numbers.line({ placeholder: text('Price (Optional)'), value: price }),
      },
      'Add',
    );
    this.unsaved = typed;
    const service_name = typed?.name.trim();
    if (!service_name) return;
    const service = { service_name, price: this.numbers.take(typed!.price).number };
    await this.backend.createNewGarageProperty({ garage_id: this.garage_id, garage_serives: [service] });
    this.unsaved = undefined;
    this.services.update((services) => [...services.filter((one) => one.service_name !== service_name), service]);
  });

  deleteService = guard(async (service: CustomService) => {
    if (await this.deleted({ garage_serives: [service] })) this.services.update((services) => services.filter((one) => one !== service));
  });

  deletePart = guard(async (part: CustomPart) => {
    if (await this.deleted({ garage_parts: [part] })) this.parts.update((parts) => parts.filter((one) => one !== part));
  });

  private async deleted(entry: { garage_parts: CustomPart[] } | { garage_serives: CustomService[] }): Promise<boolean> {
    if (!(await this.util.confirm('Are yo sure?', 'Do you you want to delete this item ?', 'Yes', 'Cancel', true))) return false;
    await this.backend.deleteManualProperty({ garage_id: this.garage_id, ...entry });
    await this.util.presentToast('Item deleted successfully', 'done');
    return true;
  }
}
