import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { formatAmount, toNumber, type Amount } from '#rules/money/rounding';
import '../icons';
import { approvedPercent } from './approved';

/** Calculates how many percent of an invoice the insurer has approved, and copies the result. */
@Component({
  imports: [HeaderComponent, IonButton, IonFooter, IonIcon, NumberFieldDirective],
  template: `
    <app-header [headerTitle]="t('Approved amount in %')" />
    <div class="vm-cells" style="--cols: 2">
      <label class="vm-cell">
        <small>{{ t('Invoice amount') }}</small>
        <input [appNumber]="invoice()" [shownAs]="formatAmount" (typed)="invoice.set($event)" />
      </label>
      <label class="vm-cell">
        <small>{{ t('Approved amount') }}</small>
        <input [appNumber]="approved()" [shownAs]="formatAmount" (typed)="approve($event)" />
      </label>
    </div>
    <ion-footer>
      <div class="vm-foot">
        <div class="vm-bar">
          <output class="vm-amount vm-total">{{ percent() }} <small>%</small></output>
          <button class="vm-tap vm-end" [attr.aria-label]="t('Copy')" (click)="copy()" [disabled]="copy.busy()">
            <ion-icon name="copy" />
          </button>
        </div>
        <ion-button expand="block" (click)="copy(true)" [disabled]="copy.busy()">{{ t('Copy and close') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class CalculateInsurancePage {
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ totalEstimate?: number }>();
  readonly t = t;
  readonly formatAmount = formatAmount;

  readonly invoice = signal<Amount>(this.page.params.totalEstimate ?? 0);
  readonly approved = signal<Amount>(0);
  readonly percent = computed(() => approvedPercent(this.approved(), this.invoice()));

  approve(amount: string): void {
    const isTooMuch = toNumber(amount) > toNumber(this.invoice());
    this.approved.set(isTooMuch ? 0 : amount);
    if (isTooMuch) void this.util.presentToast('Approved amount cannot be greater than invoice amount');
  }

  copy = userAction(async (closes?: boolean) => {
    try {
      await navigator.clipboard.writeText(this.percent());
    } catch {
      // the browser may not support or allow it
      return this.util.presentToast('Error copying');
    }
    if (closes) this.page.close();
    await this.util.presentToast(text('Copied to clipboard'), 'done');
  });
}
