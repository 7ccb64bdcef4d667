import { Component, computed, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonItem } from '@ionic/angular/ion-item';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { t } from '#core/words/translation';
import { AmountComponent } from '#blocks/money/amount.component';
import { PurchasePaymentComponent } from '../purchase-payment.component';
import { StockInState } from './stock-in.state';

/** Edits how a purchase is paid, its comments, and whether a report is sent. */
@Component({
  selector: 'app-payment-and-comments',
  imports: [AmountComponent, FormsModule, IonCard, IonItem, IonTextarea, IonToggle, PurchasePaymentComponent],
  templateUrl: './payment-and-comments.component.html',
})
export class PaymentAndCommentsComponent {
  readonly purchase = inject(StockInState).purchase;
  readonly form = this.purchase.form;
  readonly isCorrection = computed(() => !!this.form().corrects);
  readonly t = t;
}
