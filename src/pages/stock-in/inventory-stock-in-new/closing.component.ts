import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonItem } from '@ionic/angular/ion-item';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { t } from '#core/words/translation';
import { AmountComponent } from '#blocks/money/amount.component';
import { PurchasePaymentComponent } from '../purchase-payment.component';
import { StockInState } from './stock-in.state';

/** Edits how a purchase is paid, and who is notified of it. */
@Component({
  selector: 'app-purchase-closing',
  imports: [AmountComponent, FormsModule, IonCard, IonItem, IonTextarea, IonToggle, PurchasePaymentComponent],
  templateUrl: './closing.component.html',
})
export class PurchaseClosingComponent {
  readonly purchase = inject(StockInState).purchase;
  readonly form = this.purchase.form;
  readonly t = t;
}
