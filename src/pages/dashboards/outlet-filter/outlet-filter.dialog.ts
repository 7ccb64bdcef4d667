import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { AnalyticsService } from '#core/pages/analytics';
import { pageRef } from '#core/pages/navigation';
import type { Garage } from '#core/session/records';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';

export interface OutletChoice {
  /** Ids as strings. */
  selectedOutlets: readonly string[];
  toUpdate: boolean;
}

@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonFooter],
  template: `
    <app-header [headerTitle]="t('Select outlets')" [leave]="cancelFilter" />
    <ion-content class="vm-plain">
      <div class="vm-options" role="group" [attr.aria-label]="t('Select outlets')">
        <label class="vm-pick">
          <input class="vm-check" type="checkbox" [checked]="isAllSelected()" (change)="selectAll(!isAllSelected())" />
          <b>{{ t('Select all') }}</b>
        </label>
        @for (outlet of outlets; track outlet.garage_id) {
          @let isTicked = selectedOutlets().includes(idOf(outlet));
          <label class="vm-pick" [class.vm-chosen]="isTicked">
            <input class="vm-check" type="checkbox" [checked]="isTicked" (change)="checkChange(outlet, !isTicked)" />
            <bdi>{{ outlet.garage_name }}</bdi>
          </label>
        }
      </div>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="selectOutlets()">{{ t('Proceed') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class OutletFilterDialog {
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ selectedOutlets: readonly string[]; allOutlets: readonly Garage[] }, OutletChoice>();
  readonly t = t;

  readonly outlets = this.page.params.allOutlets ?? [];
  private readonly before = this.page.params.selectedOutlets ?? [];
  readonly selectedOutlets = signal([...new Set(this.before)]);
  readonly isAllSelected = computed(() => !!this.selectedOutlets().length && this.selectedOutlets().length === this.outlets.length);
  readonly idOf = ({ garage_id }: Garage) => String(garage_id);

  constructor() {
    inject(AnalyticsService).trackView('OutletFilterModalPage');
  }

  checkChange(outlet: Garage, isTicked: boolean): void {
    const others = this.selectedOutlets().filter((id) => id !== this.idOf(outlet));
    this.selectedOutlets.set(isTicked ? [...others, this.idOf(outlet)] : others);
  }

  selectAll(isTicked: boolean): void {
    this.selectedOutlets.update((ids) => (isTicked ? [...new Set([...ids, ...this.outlets.map(this.idOf)])] : []));
  }

  readonly cancelFilter = () => this.page.close({ selectedOutlets: this.before, toUpdate: false });

  selectOutlets(): void {
    if (this.selectedOutlets().length) this.page.close({ selectedOutlets: this.selectedOutlets(), toUpdate: true });
    else void this.util.presentToast('Please select at least one outlet');
  }
}
