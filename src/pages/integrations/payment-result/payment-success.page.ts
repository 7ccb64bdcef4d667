import { Component } from '@angular/core';
import { text } from '#core/words/text';
import { PaymentResultComponent } from './payment-result.component';

@Component({
  imports: [PaymentResultComponent],
  template: `<app-payment-result icon="success" style="--c: var(--vm-green)" [result]="result" />`,
})
export default class PaymentSuccessPage {
  readonly result = text('Payment successful!');
}
