/*
 * Creates a part in a dialog and closes with the stored record, so that the opener can use it
 * straight away. The model is filled once in the constructor, and `save` gives it the fields
 * component and waits for the record. The price fields are projected into the part fields, and
 * both work on the same model.
 */
import { Component, inject, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { PartRecord } from '#backend/catalogue';
import { PartFieldsComponent } from '../part-form/part-fields.component';
import { PartFormModel, type PartFormParams } from '../part-form/part-form-model';
import { PartPricesComponent } from '../part-form/part-prices.component';

/** Adds a part and returns it to the page that opened the dialog. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonFooter, PartFieldsComponent, PartPricesComponent],
  template: `
    <app-header [headerTitle]="t('Add part')" />
    <ion-content>
      <app-part-fields [model]="model">
        <app-part-prices withMenus [model]="model" />
      </app-part-fields>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t('Add part') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class AddPartDialog {
  private readonly fields = viewChild.required(PartFieldsComponent);
  /**
   * Parameters are partial, so an opener may pass only some of them or none.
   */
  readonly page = pageRef<Partial<PartFormParams>, PartRecord>();
  readonly t = t;

  readonly model = new PartFormModel(this.page, { isNameFirst: true });

  constructor() {
    // The view is tracked under 'AddPartModalPage', which differs from the class name, so renaming
    // the class does not change what is tracked.
    inject(AnalyticsService).trackView('AddPartModalPage');
    this.model.refresh();
  }

  /**
   * The dialog closes only with a record. If the model returns nothing, it stays open with the
   * typed values, and the opener gets no part from this action.
   */
  save = userAction(async () => {
    const part = await this.model.save(this.fields());
    if (part) this.page.close(part);
  });
}
