import { Component, inject } from '@angular/core';
import { ExpenseActions } from '../expense-editor/expense-actions';
import { ExpenseEditor, IS_PURCHASE } from '../expense-editor/expense-editor';
import { ExpenseEditorComponent } from '../expense-editor/expense-editor.component';

/** Books what a garage spends on anything but parts, or changes it. */
@Component({
  imports: [ExpenseEditorComponent],
  providers: [ExpenseActions, ExpenseEditor, { provide: IS_PURCHASE, useValue: false }],
  template: '<app-expense-editor />',
})
export default class AddNewExpansePage {
  private readonly editor = inject(ExpenseEditor);

  ionViewWillEnter(): void {
    void this.editor.refresh();
  }
}
