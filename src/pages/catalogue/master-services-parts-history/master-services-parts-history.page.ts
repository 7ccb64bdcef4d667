import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { mediumTime } from '#core/words/day-forms';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { CatalogueLookupService } from '#backend/catalogue';
import { masterTimeline } from '../dialogs';
import './icons';
import { isEmpty, masterChanges, statesOf } from './master-changes';

/** Lists who changed which fields of a part or service. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonIcon, ListEndComponent],
  styles: `
    ion-card > .vm-bar {
      flex-wrap: wrap;
      padding: 8px var(--vm-pad);
    }
    p {
      margin: 0 0 4px;
    }
  `,
  template: `
    <app-header [headerTitle]="t('Change history')" [subtitle]="params.item_name">
      <span class="vm-chip">{{ t(params.item_type === 'SERVICE' ? 'Service' : 'Part') }}</span>
      <ion-button [attr.aria-label]="t('Timeline')" (click)="showTimeline()" [disabled]="showTimeline.busy()">
        <ion-icon slot="icon-only" name="history" />
      </ion-button>
    </app-header>
    <ion-content>
      @for (change of changes.rows(); track $index) {
        <ion-card>
          <div class="vm-bar">
            <span class="vm-note">
              {{ t('By') }} <bdi>{{ change.user_name }}</bdi> {{ t('On (date)') }}
              @if (change.time) {
                <span dir="ltr">{{ mediumTime(change.time) }}</span>
              }
            </span>
            @if (change.screen) {
              <span class="vm-chip vm-end">{{ change.screen }}</span>
            }
          </div>
          <div class="vm-body">
            @for (field of change.fields; track field.label) {
              <p>
                {{ t(field.label) }} : <bdi>{{ field.from }}</bdi>
                @if (isEmpty(field.from)) {
                  {{ t('N/A') }}
                }
                ----&gt;
                <b
                  ><bdi>{{ isEmpty(field.to) ? t('Removed') : field.to }}</bdi></b
                >
              </p>
            }
          </div>
        </ion-card>
      }
      <app-list-end [list]="changes" emptyIcon="history" [emptyText]="t('No changes yet')" />
    </ion-content>
  `,
})
export default class MasterServicesPartsHistoryPage {
  private readonly catalogue = inject(CatalogueLookupService);
  private readonly dialogs = inject(DialogService);
  private readonly storage = inject(StorageService);
  private readonly zone = this.storage.get('GARAGE_INFO')?.time_zone;
  readonly params = pageRef<PageParams['MasterServicesPartsHistoryPage']>().params;
  readonly mediumTime = mediumTime;
  readonly isEmpty = isEmpty;
  readonly t = t;

  readonly changes = singlePageList(async () => {
    const { item_id, item_type } = this.params;
    const entries = await this.catalogue.getMasterAuditHistory(item_id!, item_type!);
    return masterChanges(statesOf(entries, maySeePurchasePrices(this.storage.get('GARAGE_USER_INFO'))), item_type!, this.zone);
  });

  constructor() {
    if (this.params.item_id) void this.changes.reload();
  }

  showTimeline = userAction(() => this.dialogs.open(masterTimeline, this.params));
}
