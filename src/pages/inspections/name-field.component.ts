import { Component, input, model, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { t } from '#core/words/translation';

/** An input for a name, with a button that saves it. */
@Component({
  selector: 'app-name-field',
  imports: [FormsModule, IonButton, IonInput],
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 8px;
      padding-inline-end: var(--vm-pad);
    }
  `,
  template: `
    <ion-input
      labelPlacement="stacked"
      [maxlength]="maxLength()"
      [label]="t(label()) + ' *'"
      [(ngModel)]="name"
      (keydown.enter)="saved.emit()"
    />
    <ion-button size="small" [disabled]="busy()" (click)="saved.emit()">{{ t(button()) }}</ion-button>
  `,
})
export class NameFieldComponent {
  readonly label = input.required<string>();
  readonly button = input('Save');
  readonly maxLength = input.required<number>();
  readonly busy = input(false);
  readonly name = model.required<string>();
  readonly saved = output();
  readonly t = t;
}
