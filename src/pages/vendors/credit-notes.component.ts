import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Columns } from '#shared/columns';
import { ListEndComponent } from '#shared/list-end.component';
import type { PagedList } from '#shared/paged-list';
import { CellDirective, RowEndDirective, TableComponent } from '#shared/table.component';
import type { VendorCreditNote } from '#backend/vendors';
import { AmountComponent } from '#blocks/money/amount.component';
import './icons';

/** Lists credit notes for parts that were returned, of a purchase or of a vendor. */
@Component({
  selector: 'app-credit-notes',
  imports: [AmountComponent, CellDirective, IonIcon, ListEndComponent, RowEndDirective, TableComponent],
  template: `
    <app-table key="external_id" [rows]="list().rows()" [columns]="columns" [open]="show">
      <ng-template [cell]="columns.amount" let-note><app-amount [of]="note.total_amount" /></ng-template>
      <ng-template [cell]="columns.tax" let-note>
        @if (note.tax_amount) {
          <app-amount [of]="note.tax_amount" />
        } @else {
          -
        }
      </ng-template>
      <ng-template [rowEnd]="columns" let-note>
        @if (note.pdf; as link) {
          <button class="vm-tap vm-due" [attr.aria-label]="t('PDF')" (click)="openLink(link)"><ion-icon name="pdf" /></button>
        }
      </ng-template>
    </app-table>
    <app-list-end [list]="list()" emptyIcon="give-back" [emptyText]="t('Nothing has been returned yet')" [moreText]="t('Load more')" />
  `,
})
export class CreditNotesComponent {
  private readonly navigation = inject(NavigationService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly list = input.required<PagedList<VendorCreditNote, unknown>>();
  readonly openLink = openLink;
  readonly t = t;

  readonly columns = {
    number: { label: text('Ref no'), value: ({ external_id }) => external_id },
    date: { label: text('Return date'), value: ({ created_at }) => localTime(created_at, this.zone) },
    amount: { label: text('Return amount'), value: ({ total_amount }) => total_amount, numeric: true },
    tax: { label: text('Returned tax amount'), value: ({ tax_amount }) => tax_amount, numeric: true },
  } satisfies Columns<VendorCreditNote>;

  show = userAction((note: VendorCreditNote) =>
    this.navigation.push('VendorPartReturnPage', {
      mode: 'MODE_VIEW',
      purchase_order_id: note.purchase_order_id,
      vendor_credit_note: note,
    }),
  );
}
