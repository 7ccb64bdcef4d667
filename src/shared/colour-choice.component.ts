/*
 * Shows the colours as a group of radio buttons and writes the code of the tapped one to the
 * `colour` model. The list of offered colours is built once, at the start, so a previous colour
 * stays available after another one is chosen.
 */
import { Component, model, type OnInit } from '@angular/core';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { COLOURS } from './colours';

/** "#000" becomes "#000000". */
const inFull = (code: string) => code.replace(/^#(.)(.)(.)$/, '#$1$1$2$2$3$3').toUpperCase();
const isSame = (value: string, other: string) => inFull(value) === inFull(other);

/** Lets the user choose one of `COLOURS`. A previous colour that isn't among them is offered, too. */
@Component({
  selector: 'app-colour-choice',
  template: `
    <div class="vm-colours" role="radiogroup" [attr.aria-label]="t('Colour')">
      @for (item of offered; track item.code) {
        <button
          role="radio"
          [style.--c]="item.code"
          [attr.aria-label]="t(item.name)"
          [attr.aria-checked]="isSame(item.code, colour())"
          (click)="colour.set(item.code)"
        ></button>
      }
    </div>
  `,
})
export class ColourChoiceComponent implements OnInit {
  readonly colour = model.required<string>();
  readonly t = t;
  readonly isSame = isSame;
  offered: { name: string; code: string }[] = COLOURS;

  ngOnInit(): void {
    // Can't be read earlier, because a required model has no value before the inputs are set.
    const code = this.colour();
    // Creates a new array, since `COLOURS` is shared with other code.
    if (!COLOURS.some((item) => isSame(item.code, code))) this.offered = [{ name: text('Current colour'), code }, ...COLOURS];
  }
}
