import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { OptionList } from '#core/typed/option-list';
import { t } from '#core/words/translation';
import { OwnFieldsComponent } from '#blocks/orders/own-fields.component';
import { type OwnField, OwnFieldsService } from '#blocks/orders/own-fields.service';
import { OrderForm } from './order-form';

/** The garage's custom fields, and others that the order already has. */
@Component({
  selector: 'app-fields-card',
  imports: [IonButton, IonCard, OwnFieldsComponent],
  template: `
    @if (fields().length) {
      <ion-card>
        <div class="vm-head">
          <h2>{{ t('More details') }}</h2>
          <ion-button fill="clear" size="small" (click)="open.set(!open())">{{ t(open() ? 'Less' : 'More') }}</ion-button>
        </div>
        @if (open()) {
          <app-own-fields [fields]="fields()" [(values)]="form.fields" />
        }
      </ion-card>
    }
  `,
})
export class FieldsCardComponent {
  private readonly ownFields = inject(OwnFieldsService);
  readonly form = inject(OrderForm);
  readonly t = t;

  readonly open = signal(false);
  private readonly own = new OptionList(() => this.ownFields.getOwnFields());
  readonly fields = computed((): OwnField[] => {
    const own = this.own.items();
    const others = Object.keys(this.form.fields()).filter((key) => !own.some(({ name }) => name === key));
    return [...own, ...others.map((name) => ({ name }))];
  });
}
