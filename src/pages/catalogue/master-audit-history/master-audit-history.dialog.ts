import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { toLocalTimeInStandardFormat } from '#core/words/dates';
import { mediumTime } from '#core/words/day-forms';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { CatalogueLookupService } from '#backend/catalogue';
import type { ItemType } from '#backend/value-types';
import '../master-services-parts-history/icons';
import { isEmpty, manufacturerOf, type MasterState, statesOf } from '../master-services-parts-history/master-changes';

/** The labels of the values that are shown. */
const LABELS: Record<ItemType, Record<string, string>> = {
  SERVICE: {
    service_name: text('Service name'),
    service_number: text('Service no. (optional)'),
    price: text('Price'),
    description: text('Service description'),
    component_category: text('Service category'),
    hours: text('Hours'),
    sac: text('SAC'),
  },
  PART: {
    part_name: text('Part name'),
    part_number: text('Part no. (optional)'),
    mrp: text('Price'),
    purchase_price: text('Purchase price'),
    average_purchase_price: text('Average purchase price'),
    sku: text('SKU (optional)'),
    description: text('Description'),
    component_category: text('Parts category'),
    hours: text('Hours'),
    manufacturer_name: text('Manufacturer'),
    unit: text('Unit'),
  },
};

/** Shows a part or service as it was after each change. */
@Component({
  imports: [HeaderComponent, IonCard, IonContent, IonIcon, ListEndComponent],
  styles: `
    .vm-who > div {
      flex: 1;
    }
    .vm-who > div > * {
      align-self: stretch;
      flex-wrap: wrap;
    }
    .values {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(120px, 1fr));
      gap: 8px 12px;
      margin-top: 8px;
    }
  `,
  template: `
    <app-header [headerTitle]="t('Timeline')" [subtitle]="page.params.item_name" />
    <ion-content>
      @if (states.rows().length) {
        <ion-card>
          @for (state of states.rows(); track $index) {
            <div class="vm-who vm-entry">
              <ion-icon name="history" />
              <div>
                <div class="vm-bar">
                  <span class="vm-note">
                    @if (state.user_name; as name) {
                      {{ t('by') }} <bdi>{{ name }}</bdi> {{ t('on') }}
                    }
                    @if (timeOf(state); as time) {
                      <span dir="ltr">{{ mediumTime(time) }}</span>
                    }
                  </span>
                  @if (state.screen) {
                    <span class="vm-chip vm-end">{{ state.screen }}</span>
                  }
                </div>
                <div class="values">
                  @for (value of valuesOf(state); track value.label) {
                    <span class="vm-fact"
                      ><small>{{ t(value.label) }}</small
                      ><bdi>{{ value.value }}</bdi></span
                    >
                  }
                </div>
              </div>
            </div>
          }
        </ion-card>
      }
      <app-list-end [list]="states" emptyIcon="history" [emptyText]="t('Activity log not found')" />
    </ion-content>
  `,
})
export default class MasterAuditHistoryDialog {
  private readonly catalogue = inject(CatalogueLookupService);
  private readonly storage = inject(StorageService);
  private readonly zone = this.storage.get('GARAGE_INFO')?.time_zone;
  readonly page = pageRef<PageParams['MasterServicesPartsHistoryPage']>();
  readonly mediumTime = mediumTime;
  readonly t = t;

  readonly states = singlePageList(async () =>
    statesOf(
      await this.catalogue.getMasterAuditHistory(this.page.params.item_id!, this.page.params.item_type!),
      maySeePurchasePrices(this.storage.get('GARAGE_USER_INFO')),
    ),
  );

  constructor() {
    void this.states.reload();
  }

  timeOf({ action }: MasterState) {
    return toLocalTimeInStandardFormat(action.updated_at, this.zone);
  }

  valuesOf({ action, type }: MasterState) {
    const values: Record<string, unknown> = { ...action, manufacturer_name: manufacturerOf(action) };
    return Object.entries(LABELS[type] ?? {}).flatMap(([name, label]) => (isEmpty(values[name]) ? [] : { label, value: values[name] }));
  }
}
