import { Component, computed, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { isDesktop, openLink } from '#core/screen/device';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { DayFieldComponent } from '#shared/day-field.component';
import { HeaderComponent } from '#shared/header.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { ExpenseFiguresComponent } from '#blocks/expenses/expense-figures.component';
import { PART_PURCHASE } from '#rules/expenses/expenses';
import { PicturesCardComponent } from '#blocks/files/pictures-card.component';
import { AmountComponent } from '#blocks/money/amount.component';
import { TaxFieldComponent } from '#blocks/tax/tax-field.component';
import '../icons';
import { ExpenseActions } from './expense-actions';
import { ExpenseEditor } from './expense-editor';

/** The whole content of a page that creates or edits an expense. The page has to provide ExpenseEditor and ExpenseActions. */
@Component({
  selector: 'app-expense-editor',
  imports: [
    AmountComponent,
    DayFieldComponent,
    ExpenseFiguresComponent,
    FormsModule,
    HeaderComponent,
    PicturesCardComponent,
    NumberFieldDirective,
    TaxFieldComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonToggle,
  ],
  styles: `
    :host {
      display: contents;
    }
    .order {
      display: flex;
      align-items: center;
    }
    .order > ion-button {
      margin-inline-end: var(--vm-pad);
    }
  `,
  templateUrl: './expense-editor.component.html',
})
export class ExpenseEditorComponent {
  readonly editor = inject(ExpenseEditor);
  readonly actions = inject(ExpenseActions);
  readonly t = t;
  readonly openLink = openLink;
  readonly isDesktop = isDesktop();

  readonly heading = computed(() => {
    const head = this.editor.expense()?.expense_head;
    if (!this.editor.isPurchase) return t(this.editor.expense() ? 'Expense' : 'Add expense');
    return !head || head === PART_PURCHASE ? t('Part expense') : head;
  });
  readonly amountLabel = computed(() => {
    const isTaxed = this.editor.isTaxed();
    if (this.editor.isPurchase) return isTaxed ? text('Amount (*inclusive of tax)') : text('Amount');
    return isTaxed ? text('Total amount (*inclusive of tax)') : text('Total amount');
  });
}
