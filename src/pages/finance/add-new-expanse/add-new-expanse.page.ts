import { Component, inject } from '@angular/core';
import { ExpenseActions } from '../expense-editor/expense-actions';
import { ExpenseEditor, IS_PURCHASE } from '../expense-editor/expense-editor';
import { ExpenseEditorComponent } from '../expense-editor/expense-editor.component';

/** Creates or edits an expense, except for purchases of parts. */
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
