import { Component, inject } from '@angular/core';
import { ExpenseActions } from '../expense-editor/expense-actions';
import { ExpenseEditor, IS_PURCHASE } from '../expense-editor/expense-editor';
import { ExpenseEditorComponent } from '../expense-editor/expense-editor.component';

/** Creates an expense for parts bought from a vendor, or shows the cost of a stock-in. */
@Component({
  imports: [ExpenseEditorComponent],
  providers: [ExpenseActions, ExpenseEditor, { provide: IS_PURCHASE, useValue: true }],
  template: '<app-expense-editor />',
})
export default class AddPartExpensePage {
  private readonly editor = inject(ExpenseEditor);

  ionViewWillEnter(): void {
    void this.editor.refresh();
  }
}
