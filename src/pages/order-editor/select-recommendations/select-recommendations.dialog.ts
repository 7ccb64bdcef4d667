import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnalyticsService } from '../../../app/core/analytics';
import { pageRef } from '../../../app/core/navigation';
import { t } from '../../../app/core/translation';
import { HeaderComponent } from '../../../app/shared/header.component';
import { ListEndComponent } from '../../../app/shared/list-end.component';
import { PagedList } from '../../../app/shared/paged-list';
import { StartBackendService } from '../../../backend/start.service';

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonContent, IonFooter, IonIcon, IonSearchbar, IonToolbar, ListEndComponent],
  template: `
    <app-header [headerTitle]="t('Select Recommendations')">
      <ion-toolbar below>
        <ion-searchbar
          searchIcon="search"
          clearIcon="close"
          [attr.aria-label]="t('Search')"
          [placeholder]="t('Search')"
          [debounce]="0"
          [(ngModel)]="search"
        />
      </ion-toolbar>
    </app-header>
    <ion-content class="vm-plain">
      <div class="vm-options">
        @for (text of shown(); track $index) {
          <label class="vm-pick" [class.vm-chosen]="chosen().includes(text)">
            <input class="vm-check" type="checkbox" [checked]="chosen().includes(text)" (change)="turn(text)" />
            <bdi>{{ text }}</bdi>
          </label>
        }
      </div>
      <app-list-end [list]="list" [emptyText]="t('No recommendations yet')" />
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="page.close(chosen())"><ion-icon slot="start" name="done" />{{ t('Select') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class SelectRecommendationsDialog {
  private readonly lists = inject(StartBackendService);
  readonly page = pageRef<{ selected: string[] }, string[]>();
  readonly t = t;

  readonly list = new PagedList(async () => ({ rows: await this.lists.getRecommendationMaster(), last: true }));
  readonly search = signal<string | null | undefined>('');
  readonly shown = computed(() => {
    const search = this.search()?.toLowerCase() ?? '';
    return this.list.rows().filter((text) => !search.trim() || text.toLowerCase().includes(search));
  });
  /** In the order in which they were ticked. */
  readonly chosen = signal<string[]>([...(this.page.params.selected ?? [])]);

  constructor() {
    inject(AnalyticsService).trackView('SelectRecommedationMasterPage');
    void this.list.reload();
  }

  turn(text: string): void {
    this.chosen.update((chosen) => {
      const at = chosen.indexOf(text);
      return at < 0 ? [...chosen, text] : chosen.toSpliced(at, 1);
    });
  }
}
