import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { DiscountCodeService, type DiscountCode } from '#backend/discounts';
import { CodeFactsComponent } from '#blocks/codes/code-facts.component';
import { codeDetails } from '#blocks/codes/dialogs';
import '../icons';

const MIN_SEARCH_LENGTH = 3;

/** Lists the garage's discount, promotion and loyalty codes. */
@Component({
  imports: [CodeFactsComponent, IonButton, IonIcon, ListPageComponent],
  template: `
    <app-list-page
      [heading]="t('Promotion & loyalty')"
      [hint]="t('Search by promotion name')"
      [pause]="250"
      [minChars]="1"
      [(query)]="query"
      [list]="list()"
      emptyIcon="ticket"
      [emptyText]="t('No discount or loyalty found')"
      [moreText]="t('Load more')"
    >
      <ion-button bar (click)="create()"><ion-icon slot="start" name="add" />{{ t('Create new') }}</ion-button>
      @if (!searchText()) {
        <ion-button empty fill="outline" (click)="create()">{{ t('Create new') }}</ion-button>
      }
      <div class="vm-cards">
        @for (code of list().rows(); track code.discount_code_id) {
          <div class="vm-card">
            <button class="vm-pick" (click)="showDetails(code)">
              <app-code-facts withUses [code]="code" />
            </button>
            <div class="vm-cells" style="--cols: 2">
              <ion-button fill="clear" (click)="edit(code)">{{ t('Edit') }}</ion-button>
              <ion-button fill="clear" (click)="showUses(code)">{{ t('Consumption details') }}</ion-button>
            </div>
          </div>
        }
      </div>
    </app-list-page>
  `,
})
export default class ViewDiscountCodesPage {
  private readonly codes = inject(DiscountCodeService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly garage = inject(StorageService).garage;
  readonly t = t;

  readonly query = signal('');
  readonly searchText = computed(() => (this.query().length < MIN_SEARCH_LENGTH ? '' : this.query().toUpperCase()));
  /** All codes. Kept apart from the search results, so that they are shown immediately when the user clears the search. */
  private readonly all = reloadingList(
    () => '',
    (page, text) => this.load(page, text),
    'discount_code_id',
  );
  private readonly searchResults = reloadingList(
    () => this.searchText(),
    async (page, text) => (text ? this.load(page, text) : { rows: [], last: true }),
    'discount_code_id',
  );
  readonly list = computed(() => (this.searchText() ? this.searchResults : this.all));

  private async load(page_number: number, discount_code: string) {
    const { garage_id, group_id } = this.garage;
    const response = await this.codes.getPromotionCode(garage_id, { page_number, group_id, discount_code });
    return { rows: response.discount_code_responses, last: response.last };
  }

  /** A code may have been changed or used in the meantime. */
  ionViewWillEnter(): void {
    void this.all.refresh();
    if (this.searchText()) void this.searchResults.refresh();
  }

  showDetails = userAction((code: DiscountCode) => this.dialogs.open(codeDetails, { code }));
  create = userAction(() => this.navigation.push('DiscountCodeMasterPage'));
  edit = userAction(({ discount_code_id }: DiscountCode) =>
    this.navigation.push('DiscountCodeMasterPage', { editDiscountMetadata: { discount_code_id: discount_code_id! } }),
  );
  showUses = userAction((discountCode: DiscountCode) => this.navigation.push('ConsumptionDetailsPage', { discountCode }));
}
