import { Component, computed, ElementRef, inject, input, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonInput } from '@ionic/angular/ion-input';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { showField } from '#shared/show-field';
import { PictureFieldComponent } from '#blocks/files/picture-field.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { servicePriceLabel } from '#blocks/tax/rates-include-tax';
import { checkNeagitiveValue, type ServiceForm } from '#rules/catalogue/service-form';
import { ApplicableVehiclesComponent } from '../applicable-vehicles.component';
import { CategoryFieldComponent } from '../category-field.component';
import type { ServiceFormModel } from './service-form-model';

/** The fields of a service. The one for its tax differs by page and is passed as content. */
@Component({
  selector: 'app-service-fields',
  imports: [
    ApplicableVehiclesComponent,
    CategoryFieldComponent,
    NumberFieldDirective,
    PictureFieldComponent,
    FormsModule,
    IonCard,
    IonInput,
    IonTextarea,
  ],
  templateUrl: './service-fields.component.html',
})
export class ServiceFieldsComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly picture = viewChild.required(PictureFieldComponent);
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly priceName = servicePriceLabel();
  readonly t = t;
  readonly checkNeagitiveValue = checkNeagitiveValue;

  readonly model = input.required<ServiceFormModel>();
  readonly descriptionLength = input.required<number>();
  /** Whether only the head office can change name and number. */
  readonly isLocked = input(false);
  readonly form = computed(() => this.model().form());

  set(changes: Partial<ServiceForm>): void {
    this.model().edited.set(changes);
  }

  /** Ignores input that isn't the beginning of a number. */
  setNumber(name: 'hours' | 'price', typed: string): void {
    if (/^\d*\.?\d*$/.test(typed)) this.set({ [name]: typed });
  }

  show(field: string): void {
    showField(this.host, field);
  }

  settled(): Promise<unknown> {
    return this.picture().settled();
  }
}
