import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { reloadingList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import { DiscountCodeService, type DiscountCode } from '#backend/discounts';
import { CodeFactsComponent } from '../code-facts.component';
import { codeDetails } from '../dialogs';

/** Chooses one of the codes of the garage and its group. */
@Component({
  imports: [
    CodeFactsComponent,
    HeaderComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonToolbar,
    ListEndComponent,
    SearchBarComponent,
  ],
  template: `
    <app-header [headerTitle]="t('Promotion code')">
      <ion-toolbar below><app-search-bar [pause]="250" [(query)]="query" /></ion-toolbar>
    </app-header>
    <ion-content>
      <div role="radiogroup" [attr.aria-label]="t('Promotion code')">
        @for (code of list.rows(); track code.discount_code_id) {
          @let isChosen = code.discount_code_id === chosenId();
          <div class="vm-card">
            <div [class.vm-chosen]="isChosen">
              <button class="vm-pick" role="radio" [attr.aria-checked]="isChosen" (click)="chosenId.set(code.discount_code_id)">
                <app-code-facts [code]="code" />
              </button>
              <button class="vm-tap" [attr.aria-label]="t('View details')" (click)="showDetails(code)">
                <ion-icon name="chevron-forward" />
              </button>
            </div>
          </div>
        }
      </div>
      <app-list-end [list]="list" [emptyText]="t('Promotion code not found')" [moreText]="t('Load more')" />
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" [disabled]="!chosen()" (click)="page.close(chosen())">{{ t('Apply') }}</ion-button>
      </div>
    </ion-footer>
  `,
  styles: `
    .vm-card > div {
      display: flex;
      align-items: center;
    }
  `,
})
export default class SelectCodeDialog {
  private readonly codes = inject(DiscountCodeService);
  private readonly dialogs = inject(DialogService);
  private readonly garage = inject(StorageService).garage;
  readonly page = pageRef<object, DiscountCode>();
  readonly t = t;

  readonly query = signal('');
  readonly list = reloadingList(
    () => this.query().toUpperCase(),
    async (page_number, discount_code) => {
      const { garage_id, group_id } = this.garage;
      const { discount_code_responses: rows, last } = await this.codes.getPromotionCode(garage_id, {
        page_number,
        group_id,
        discount_code,
      });
      return { rows, last };
    },
    'discount_code_id',
  );

  readonly chosenId = signal<number | undefined>(undefined);
  readonly chosen = computed(() => this.list.rows().find(({ discount_code_id }) => discount_code_id === this.chosenId()));

  showDetails = userAction((code: DiscountCode) => this.dialogs.open(codeDetails, { code }));
}
