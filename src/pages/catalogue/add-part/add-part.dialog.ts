import { Component, inject, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { AnalyticsService } from '../../../app/core/analytics';
import { guard } from '../../../app/core/busy';
import { pageRef } from '../../../app/core/navigation';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import type { PartRecord } from '../../../backend/catalogue';
import { PartFieldsComponent } from '../../../domain/catalogue/part-fields.component';
import { PartFormModel } from '../../../domain/catalogue/part-form-model';
import { PartPricesComponent } from '../../../domain/catalogue/part-prices.component';

/** Adds a part to what the garage sells, for a page that goes on with it. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonFooter, PartFieldsComponent, PartPricesComponent],
  template: `
    <app-header [headerTitle]="t('Add Part')" [leave]="leave" />
    <ion-content>
      <app-part-fields [model]="model">
        <app-part-prices withMenus [model]="model" />
      </app-part-fields>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t('Add Part') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class AddPartDialog {
  private readonly util = inject(UtilService);
  private readonly fields = viewChild.required(PartFieldsComponent);
  readonly page = pageRef<object, PartRecord>();
  readonly t = t;

  readonly model = new PartFormModel({ params: {}, keep: () => undefined }, { isNameFirst: true });

  constructor() {
    inject(AnalyticsService).trackView('AddPartModalPage');
    this.model.refresh();
  }

  save = guard(async () => {
    const part = await this.fields().save();
    if (part) this.page.close(part);
  });

  leave = guard(async () => {
    if (!this.model.edited.typed() || (await this.util.confirmLoss())) this.page.close();
  });
}
