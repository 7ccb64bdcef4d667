import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import type { StockAuditPart } from '#backend/audits';
import { AmountComponent } from '#blocks/money/amount.component';
import { QuantityCellComponent } from '#blocks/money/quantity-cell.component';
import { formatExact } from '#rules/money/rounding';
import { type Count, toCount, difference, type Entry, step } from '../counts';

/** A part in the audit, with its recorded stock and its count. */
@Component({
  selector: 'app-audit-line',
  imports: [AmountComponent, FormsModule, IonIcon, IonTextarea, QuantityCellComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-card' },
  styleUrl: './audit-line.component.css',
  templateUrl: './audit-line.component.html',
})
export class AuditLineComponent {
  readonly line = input.required<StockAuditPart>();
  /** What the user has entered since the line was saved. */
  readonly count = input<Count>();
  readonly isReadOnly = input(false);
  readonly entered = output<Entry>();
  readonly info = output<void>();
  readonly canSeePrices = maySeePurchasePrices(inject(StorageService).get('GARAGE_USER_INFO'));
  readonly formatExact = formatExact;
  readonly t = t;

  readonly actual = computed(() => this.count()?.actual_stock ?? String(this.line().actual_stock ?? ''));
  readonly comment = computed(() => this.count()?.comment ?? this.line().comment ?? '');
  /** The recorded stock at the time of the count, because the stock may have changed since. */
  readonly recorded = computed(() => {
    const count = this.count();
    return count?.actual_stock === undefined ? this.line() : count;
  });
  readonly difference = computed(() => {
    const actual = toCount(this.actual());
    return actual === null ? undefined : difference(this.recorded(), actual);
  });
  readonly isOpen = signal(false);

  step(by: 1 | -1): void {
    const actual_stock = step(this.actual(), by);
    if (actual_stock !== this.actual()) this.entered.emit({ actual_stock });
  }
}
