import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { guard } from '../../app/core/busy';
import { localDay, toLocalTimeInStandardFormat } from '../../app/core/dates';
import { NavigationService } from '../../app/core/navigation';
import { StorageService } from '../../app/core/session';
import { t } from '../../app/core/translation';
import type { ExpenseEntry } from '../../backend/ledgers';

/** What was bought from a vendor, and when. Between its tags stands what it costs. */
@Component({
  selector: 'app-purchase-row',
  imports: [NgTemplateOutlet],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-task' },
  styles: `
    .what {
      flex: 1;
      min-width: 0;
      padding: 8px var(--vm-pad);
      line-height: 1.35;
      overflow-wrap: anywhere;
    }
    .vm-note {
      display: block;
    }
  `,
  template: `
    @if (hasPage) {
      <button (click)="open()"><ng-container [ngTemplateOutlet]="what" /></button>
    } @else {
      <div class="what"><ng-container [ngTemplateOutlet]="what" /></div>
      <!-- until the page of an expense has a button for it -->
      @if (purchase().paid_amount) {
        <span
          ><button class="vm-link" (click)="takeBack()">{{ t('Return Payment') }}</button></span
        >
      }
    }
    <ng-content />
    <ng-template #what>
      <bdi>{{ purchase().expense_head }}</bdi>
      @if (purchase().reference_id; as number) {
        &nbsp;<small
          ><bdi>({{ number }})</bdi></small
        >
      }
      <span class="vm-note"
        ><span dir="ltr">{{ day() }}</span></span
      >
    </ng-template>
  `,
})
export class PurchaseRowComponent {
  private readonly navigation = inject(NavigationService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly t = t;

  readonly purchase = input.required<ExpenseEntry>();
  readonly day = computed(() => localDay(toLocalTimeInStandardFormat(this.purchase().expense_date, this.zone)));
  readonly hasPage = this.navigation.isBuilt('AddPartExpensePage');

  open = guard(() => this.navigation.push('AddPartExpensePage', { expense_data: this.purchase(), mode: 'EDIT' }));

  takeBack = guard(() => {
    const expenseData = this.purchase();
    return this.navigation.push('ReturnPaymentPage', { expenseData, totalAmount: expenseData.paid_amount ?? 0 });
  });
}
