import { booleanAttribute, ChangeDetectionStrategy, Component, computed, inject, input, model, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import type { InsuranceCompany, InsurerPayments, InsurerTotals } from '#backend/customers';
import '#blocks/addresses/icons';
import { AmountComponent } from '#blocks/money/amount.component';
import { round } from '#rules/money/rounding';
import { insurerEditor } from '#blocks/payments/dialogs';
import './icons';

/** An insurer and the amount billed to it. With `isDetails`, also what the insurer owes, with the actions for it. */
@Component({
  selector: 'app-insurer-info-card',
  imports: [AmountComponent, IonButton, IonIcon],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    :host {
      display: block;
    }
    .vm-head > .vm-chip:last-child {
      margin-inline-end: var(--vm-pad);
    }
  `,
  template: `
    @let company = insurer();
    <div class="vm-card">
      <div class="vm-head">
        <h2>
          @if (isDetails()) {
            <bdi>{{ company.insurance_company_name }}</bdi>
          } @else {
            <button class="vm-cover" (click)="open.emit()">
              <bdi>{{ company.insurance_company_name }}</bdi>
            </button>
          }
        </h2>
        @if (company.insurance_company_gstin; as number) {
          <span class="vm-chip" dir="ltr">{{ number }}</span>
        }
        @if (isDetails()) {
          <button class="vm-link" (click)="edit()">{{ t('Edit') }}</button>
        }
      </div>
      <div class="vm-body">
        @if (company.insurance_company_address; as address) {
          <div class="vm-bar">
            <ion-icon name="map-pin" /><bdi>{{ address }}</bdi>
          </div>
        }
        <div class="vm-bar">
          @if (totals(); as sums) {
            <span class="vm-fact"
              ><small>{{ t('Total business') }}</small
              ><app-amount class="vm-sum" [of]="sums.amount"
            /></span>
          }
          @if (isDetails()) {
            <button class="vm-link" (click)="showOrders()">{{ t('Details') }}</button>
            <span class="vm-fact vm-end"
              ><small>{{ t('Total due') }}</small
              ><app-amount class="vm-sum vm-due" [of]="due()"
            /></span>
            @if (mayClear) {
              <ion-button fill="outline" size="small" color="danger" (click)="clearDue()" [disabled]="clearDue.busy()">{{
                t('Clear due')
              }}</ion-button>
            }
          } @else {
            <span class="vm-chip vm-end">{{ t('Invoices') }}: {{ totals()?.invoiceCount || 0 }}</span>
          }
        </div>
        @if (paid().overpaid; as tooMuch) {
          <div class="vm-bar">
            <span class="vm-fact"
              ><small>{{ t('Overpaid') }}</small
              ><app-amount class="vm-sum" [of]="tooMuch"
            /></span>
          </div>
        }
      </div>
    </div>
  `,
})
export class InsurerInfoCardComponent {
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  readonly t = t;

  readonly insurer = model.required<InsuranceCompany>();
  /** Missing if nothing was billed yet. */
  readonly totals = input<InsurerTotals>();
  readonly isDetails = input(false, { transform: booleanAttribute });
  readonly paid = input<InsurerPayments>({ amount: 0 });
  readonly open = output();

  readonly due = computed(() => round((this.totals()?.amount ?? 0) - this.paid().amount));
  readonly mayClear = this.navigation.canAccess('CustomerDueClearPage');

  edit = userAction(async () => {
    const stored = await this.dialogs.open(insurerEditor, { insurer: this.insurer() });
    if (stored) this.insurer.set(stored);
  });
  showOrders = userAction(() =>
    this.navigation.push('CustomerPaymentInfoPage', { insurance_companyId: this.insurer().id, paymentStatus: 'DUE' }),
  );
  clearDue = userAction(() => this.navigation.push('CustomerDueClearPage', { insurance_data: this.insurer(), isInsurance: true }));
}
