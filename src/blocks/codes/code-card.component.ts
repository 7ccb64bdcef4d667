import { Component, computed, inject, input, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { userAction } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { DiscountCodeService, type DiscountCode } from '#backend/discounts';
import type { AppliedCode } from './applied-code';
import { codePicker } from './dialogs';
import { cashbackText } from './display';
import { CODE_REFUSALS } from '#rules/codes/checks';

/** Lets the user type or select a discount code for a cart, and remove it again. */
@Component({
  selector: 'app-code-card',
  imports: [FormsModule, IonButton, IonCard, IonIcon, IonInput],
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Apply a discount code') }}</h2>
        @if (!applied().reference()) {
          <ion-button fill="clear" size="small" (click)="select()" [disabled]="select.busy()">{{ t('Select code') }}</ion-button>
        }
      </div>
      @if (applied().reference(); as reference) {
        <div class="vm-head">
          <bdi class="vm-chip">{{ reference.discount_code }}</bdi>
          <button class="vm-tap" [attr.aria-label]="t('Remove coupon code')" (click)="remove()"><ion-icon name="close" /></button>
        </div>
        @if (notes(); as text) {
          <div class="vm-body">
            <bdi>{{ text }}</bdi>
          </div>
        }
        @if (applied().hasNoEffect()) {
          <p class="vm-error" role="status">{{ t('This code gives no discount on these items.') }}</p>
        }
        @if (applied().invalidReason(); as reason) {
          <p class="vm-error" role="alert">{{ t(CODE_REFUSALS[reason]) }}</p>
        }
      } @else {
        <form class="vm-bar" (ngSubmit)="applyTyped()">
          <ion-input
            name="code"
            autocapitalize="characters"
            autocomplete="off"
            enterkeyhint="go"
            [label]="t('Discount code')"
            labelPlacement="stacked"
            [(ngModel)]="typed"
          />
          <ion-button type="submit" fill="outline" [disabled]="applyTyped.busy()">{{ t('Apply') }}</ion-button>
        </form>
      }
    </ion-card>
  `,
  styles: `
    .vm-tap {
      margin-inline-start: auto;
    }
    form {
      flex-wrap: nowrap;
      padding-inline-end: var(--vm-pad);
    }
  `,
})
export class CodeCardComponent {
  private readonly codes = inject(DiscountCodeService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol ?? '';
  readonly t = t;
  readonly CODE_REFUSALS = CODE_REFUSALS;

  readonly applied = input.required<AppliedCode>();
  readonly typed = signal('');
  readonly notes = computed(() => {
    const code = this.applied().code();
    return code && [code.description, cashbackText(code, this.applied().cart.total(), this.currency)].filter(Boolean).join('. ');
  });

  applyTyped = userAction(async () => {
    const typed = this.typed().trim();
    if (!typed) return this.util.presentToast('Please provide discount code to continue');
    // blocks the page, because the user could otherwise continue and sell without the code
    const code = await this.loader.during(this.codes.validateDiscountCode(typed, this.storage.garage.garage_id));
    if (!code?.discount_code_id) return this.util.presentToast('Promotion code not found');
    if (await this.apply(code as DiscountCode)) this.typed.set('');
  });

  select = userAction(async () => {
    const { cart } = this.applied();
    if (!cart.takesNewCustomers && !cart.customerId()) return this.util.presentToast('Please select customer to apply coupon code');
    const code = await this.dialogs.open(codePicker, {});
    if (code) await this.apply(code);
  });

  private async apply(code: DiscountCode): Promise<boolean> {
    const refusal = this.applied().tryToApply(code);
    if (!refusal) return true;
    if (refusal === 'items') await this.util.alert('Alert', CODE_REFUSALS.items);
    else if (refusal === 'value') await this.util.alert('Discount not applicable', CODE_REFUSALS.value, 'OK');
    else await this.util.presentToast(CODE_REFUSALS[refusal]);
    return false;
  }

  remove = userAction(async () => {
    const question = 'Do you want to remove the discount?';
    if (await this.util.confirm('Are you sure?', question, 'Remove coupon code', 'Cancel', true)) this.applied().remove();
  });
}
