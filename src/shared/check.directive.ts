import { Directive, input } from '@angular/core';
import { type AbstractControl, NG_VALIDATORS, type ValidationErrors, type Validator } from '@angular/forms';

/** A field whose text doesn't pass shows its `errorText`. An empty one passes. */
@Directive({
  selector: '[ngModel][check]',
  providers: [{ provide: NG_VALIDATORS, useExisting: CheckDirective, multi: true }],
})
export class CheckDirective implements Validator {
  readonly check = input.required<(text: string) => boolean>();

  validate({ value }: AbstractControl<string | null>): ValidationErrors | null {
    return !value || this.check()(value) ? null : { check: true };
  }
}
