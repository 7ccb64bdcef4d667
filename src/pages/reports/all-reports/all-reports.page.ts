import { Component, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import type { PageKey } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { CATALOGUE, type ReportCard } from './catalogue';
import './icons';

/** Links to all reports of the garage. */
@Component({
  imports: [HeaderComponent, IonCard, IonContent, IonIcon],
  template: `
    <app-header [headerTitle]="t('All reports')" />
    <ion-content>
      @for (section of sections; track section.title) {
        <h2 class="vm-group">{{ t(section.title) }}</h2>
        <div class="vm-tiles" style="--c: var(--vm-ink)">
          @for (card of section.cards; track card) {
            <ion-card button (click)="open(card)">
              <div class="vm-tile vm-low">
                <div class="vm-bar"><ion-icon [name]="card.icon" /></div>
                <b>{{ t(card.title) }}</b>
              </div>
            </ion-card>
          }
        </div>
      }
    </ion-content>
  `,
})
export default class AllReportsPage {
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly hasBranches = !!inject(StorageService).get('GARAGE_INFO')?.group_id;
  readonly t = t;

  /** The report on transfers is only for garages with other branches. */
  private readonly isAvailable = ({ params }: ReportCard) => this.hasBranches || (params as { type?: string }).type !== 'IBT Report';
  readonly sections = CATALOGUE.map(({ title, cards }) => ({ title, cards: cards.filter(this.isAvailable) }));

  open = userAction(({ page, params }: ReportCard) => {
    if (page === 'ReportsByTypePage' && !this.navigation.canAccess(page, params))
      return this.util.presentToast('Only the owner can download this report.');
    return (this.navigation.push as (page: PageKey, params: object) => Promise<void>).call(this.navigation, page, params);
  });
}
