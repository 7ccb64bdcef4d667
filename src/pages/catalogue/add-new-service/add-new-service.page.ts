/*
 * Shows a full page for one service, which is new when the model holds no service and edited
 * otherwise. The model keeps the form values and does the saving and deleting, while this page
 * passes it the fields component and closes when it reports success. A new service goes through
 * `add`, an existing one through `save` or `delete`. The tax field is only shown while the model
 * says that the service is taxed.
 */
import { Component, inject, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { TaxFieldComponent } from '#blocks/tax/tax-field.component';
import { ServiceFieldsComponent } from '../service-form/service-fields.component';
import { ServiceFormModel } from '../service-form/service-form-model';

/** Adds or edits a service that the garage offers. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonFooter, ServiceFieldsComponent, TaxFieldComponent],
  template: `
    <app-header [headerTitle]="t(model.service ? 'Edit service' : 'Add new service')" />
    <ion-content>
      <app-service-fields [model]="model" [descriptionLength]="350" [isLocked]="!!model.service?.edit_restricted_from_app">
        @if (model.isTaxed()) {
          <app-tax-field label="Tax" [tax]="model.tax()" (chosen)="model.chooseTax($event)" />
        }
      </app-service-fields>
    </ion-content>
    <ion-footer>
      @if (model.service) {
        <div class="vm-foot vm-halves">
          <ion-button fill="outline" color="danger" (click)="delete()" [disabled]="delete.busy() || save.busy()">{{
            t('Delete')
          }}</ion-button>
          <ion-button (click)="save()" [disabled]="delete.busy() || save.busy()">{{ t('Save') }}</ion-button>
        </div>
      } @else {
        <div class="vm-foot">
          <ion-button expand="block" (click)="add()" [disabled]="add.busy()">{{ t('Add service') }}</ion-button>
        </div>
      }
    </ion-footer>
  `,
})
export default class AddNewServicePage {
  private readonly util = inject(UtilService);
  /**
   * Can be read only once the view exists, so the actions read it when they run and not while the
   * class is being created.
   */
  private readonly fields = viewChild.required(ServiceFieldsComponent);
  readonly page = pageRef<PageParams['AddNewServicePage']>();
  readonly t = t;
  readonly model = new ServiceFormModel(this.page);

  /**
   * Ionic calls this each time the page is about to be shown, so the model is also refreshed on
   * the way back from another page.
   */
  ionViewWillEnter(): void {
    this.model.refresh();
  }

  /**
   * The name loses its trailing spaces before the model saves: 'Oil change  ' becomes 'Oil
   * change', while leading spaces stay. A falsy result from the model ends the action here, so the
   * page stays open with what was typed. The message comes after closing, so it does not hold the
   * page open.
   */
  add = userAction(async () => {
    this.model.edited.set({ service_name: this.model.form().service_name.trimEnd() });
    if (!(await this.model.save(this.fields()))) return;
    this.page.close();
    await this.util.presentToast('Service created successfully', 'done');
  });

  save = userAction(async () => {
    if (await this.model.save(this.fields())) this.page.close();
  });

  /**
   * Save and Delete are both disabled while either is busy, so the two cannot run against the same
   * service at once from these buttons.
   */
  delete = userAction(async () => {
    if (await this.model.delete(this.fields())) this.page.close();
  });
}
