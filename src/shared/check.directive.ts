import { Directive, input } from '@angular/core';
import { type AbstractControl, NG_VALIDATORS, type ValidationErrors, type Validator } from '@angular/forms';

/** Marks a field as invalid, so that it shows its `errorText`, if its text doesn't pass the function `check`. An empty field is valid. */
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
