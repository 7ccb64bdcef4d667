import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Order } from '#backend/orders';
import type { StockMaster } from '#backend/stock';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { formatExact } from '#rules/money/rounding';
import {
  type ApprovalLine,
  approvalLines,
  isCovered,
  isIssuable,
  hasNewStatus,
  issuerOf,
  mayChoose,
  PART_STATUSES,
  stepsOf,
  stocksFor,
  targetOf,
} from '#rules/purchasing/part-approval';
import '../icons';
import { PartsDesk } from './parts-desk';

/** The parts of an order, with their stock, their status and the possible next steps. */
@Component({
  selector: 'app-approval-lines',
  imports: [IonButton, IonIcon, NumberFieldDirective],
  templateUrl: './approval-lines.component.html',
  styleUrl: './approval-lines.component.css',
})
export class ApprovalLinesComponent {
  readonly desk = inject(PartsDesk);
  readonly order = input.required<Order>();
  readonly t = t;
  readonly formatExact = formatExact;
  readonly isIssuable = isIssuable;
  readonly STATUSES = PART_STATUSES;

  readonly isEdited = computed(() => this.desk.isEdited(this.order()));
  private readonly lines = computed(() => this.desk.linesOf(this.order()));
  private readonly stocks = computed(() => this.desk.stocksOf(this.order()));
  readonly groups = computed(() => {
    // grouped by the stored quantity, so that a line doesn't move while the user is editing it
    const stored = approvalLines(this.order().parts_break_up);
    const shares = stocksFor(stored, this.desk.stocks());
    const isInStock = ({ index }: ApprovalLine) => isCovered(stored[index]!, shares.get(index));
    return [
      { heading: text('In stock'), isCovered: true, lines: this.lines().filter(isInStock) },
      { heading: text('Out of stock'), isCovered: false, lines: this.lines().filter((line) => !isInStock(line)) },
    ].filter(({ lines }) => lines.length);
  });
  readonly issuableLines = computed(() => this.lines().filter(isIssuable));
  readonly isAllTicked = computed(() => this.issuableLines().every(({ isTicked }) => isTicked));

  stockOf({ index }: ApprovalLine): StockMaster | undefined {
    return this.stocks().get(index);
  }
  rackOf(line: ApprovalLine): string {
    const rack = this.stockOf(line)?.rack_id;
    return rack || !this.desk.recordsIssuers ? `(${rack ?? ''})` : '';
  }
  isMissing(line: ApprovalLine): boolean {
    return !isCovered(line, this.stockOf(line));
  }
  targetOf(line: ApprovalLine) {
    return PART_STATUSES[targetOf(line) ?? 'REQUESTED'];
  }
  mayChoose(line: ApprovalLine): boolean {
    return this.isEdited() && mayChoose(line) && stepsOf(line, this.stockOf(line)).length > 0;
  }
  /**
   * Whether the user has to say who takes the part. That is only so if they have chosen the status "ISSUED" for it, not if they have ticked
   * it.
   */
  needsIssuer(line: ApprovalLine): boolean {
    return this.desk.recordsIssuers && hasNewStatus(line) && line.status === 'ISSUED';
  }
  issuerOf(line: ApprovalLine): string {
    return issuerOf(this.lines(), line)?.issuer_name ?? t('Select user');
  }
}
