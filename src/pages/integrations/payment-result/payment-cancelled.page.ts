import { Component } from '@angular/core';
import { text } from '#core/words/text';
import { PaymentResultComponent } from './payment-result.component';

@Component({
  imports: [PaymentResultComponent],
  template: `<app-payment-result icon="failure" style="--c: var(--vm-danger)" [result]="result" />`,
})
export default class PaymentCancelledPage {
  readonly result = text('Payment failed');
}
