import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AnalyticsService } from '#core/pages/analytics';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { StartBackendService } from '#backend/start.service';

const toRow = (text: string) => ({ text });

@Component({
  imports: [IonButton, IonFooter, IonIcon, ListPickerComponent],
  template: `
    <app-list-picker
      key="text"
      label="text"
      multiple
      [heading]="t('Select recommendations')"
      [emptyText]="list.rows().length ? t('Nothing found') : t('No recommendations yet')"
      [list]="list"
      [(ticked)]="chosen"
    >
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" (click)="select()"><ion-icon slot="start" name="done" />{{ t('Select') }}</ion-button>
        </div>
      </ion-footer>
    </app-list-picker>
  `,
})
export default class SelectRecommendationsDialog {
  private readonly lists = inject(StartBackendService);
  readonly page = pageRef<{ selected: string[] }, string[]>();
  readonly t = t;

  /** Texts that the garage has stored twice are shown once. */
  readonly list = singlePageList(async () => [...new Set(await this.lists.getRecommendationMaster())].map(toRow));
  /** In the order in which the user ticked them. */
  readonly chosen = signal<readonly { text: string }[]>((this.page.params.selected ?? []).map(toRow));

  constructor() {
    inject(AnalyticsService).trackView('SelectRecommedationMasterPage');
    void this.list.reload();
  }

  select(): void {
    this.page.close(this.chosen().map(({ text }) => text));
  }
}
