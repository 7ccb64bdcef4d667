import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { t } from '#core/words/translation';
import { PurchaseExpensesComponent } from '../expenses/expenses.component';
import { PartsCardComponent } from './parts-card.component';
import { StockInState } from './stock-in.state';

/** Edits the delivered parts and their costs. */
@Component({
  selector: 'app-parts-step',
  imports: [FormsModule, IonCard, IonItem, IonToggle, PartsCardComponent, PurchaseExpensesComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './parts-step.component.html',
})
export class PartsStepComponent {
  readonly state = inject(StockInState);
  readonly purchase = this.state.purchase;
  readonly form = this.purchase.form;
  readonly t = t;
}
