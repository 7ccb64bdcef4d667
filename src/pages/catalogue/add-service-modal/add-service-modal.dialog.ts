/*
 * Handles a new or an existing service in a dialog and closes with the record that the model
 * returns. Unlike a plain success flag, that record tells the opener what is stored now, also
 * after a deletion. The model decides through its `service` whether the footer offers Add alone or
 * Delete and Save. The checkbox writes the model's tax state directly, and the tax category is
 * shown only while it is ticked.
 */
import { Component, inject, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import type { ServiceMaster } from '#backend/catalogue';
import { TaxFieldComponent } from '#blocks/tax/tax-field.component';
import { ServiceFieldsComponent } from '../service-form/service-fields.component';
import { ServiceFormModel, type ServiceFormParams } from '../service-form/service-form-model';

/** Adds, edits or deletes a service and returns it to the page that opened the dialog. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    IonButton,
    IonCheckbox,
    IonContent,
    IonFooter,
    IonItem,
    ServiceFieldsComponent,
    TaxFieldComponent,
  ],
  template: `
    <app-header [headerTitle]="t(model.service ? 'Edit service' : 'Add new service')" />
    <ion-content>
      <app-service-fields [model]="model" [descriptionLength]="500">
        <ion-item
          ><ion-checkbox labelPlacement="end" justify="start" [(ngModel)]="model.isTaxed">{{ t('Tax applicable') }}</ion-checkbox></ion-item
        >
        @if (model.isTaxed()) {
          <app-tax-field label="Tax category" [options]="model.taxes()" [tax]="model.tax()" (chosen)="model.chooseTax($event)" />
        }
      </app-service-fields>
    </ion-content>
    <ion-footer>
      @if (model.service) {
        <div class="vm-foot vm-halves">
          <ion-button fill="outline" color="danger" (click)="delete()" [disabled]="delete.busy() || save.busy()">{{
            t('Delete service')
          }}</ion-button>
          <ion-button (click)="save()" [disabled]="delete.busy() || save.busy()">{{ t('Save change') }}</ion-button>
        </div>
      } @else {
        <div class="vm-foot">
          <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t('Add service') }}</ion-button>
        </div>
      }
    </ion-footer>
  `,
})
export default class AddServiceModalDialog {
  private readonly util = inject(UtilService);
  /**
   * Resolved from the rendered template, so it must not be read in the constructor; both actions
   * read it on a click.
   */
  private readonly fields = viewChild.required(ServiceFieldsComponent);
  readonly page = pageRef<ServiceFormParams, ServiceMaster>();
  readonly t = t;
  /**
   * Built from the page's parameters, so `page` has to be initialised first.
   */
  readonly model = new ServiceFormModel(this.page);

  constructor() {
    // This name is what the tracking receives. It is a fixed text and does not follow the class
    // name.
    inject(AnalyticsService).trackView('AddServiceModalPage');
    this.model.refresh();
  }

  /**
   * Serves both Add and Save change. Closing comes before the message, so the opener gets its
   * record without waiting for the toast. Only a new service gets the message: `model.service` is
   * empty then, whereas an edit just closes.
   */
  save = userAction(async () => {
    const stored = await this.model.save(this.fields());
    if (!stored) return;
    this.page.close(stored);
    if (!this.model.service) await this.util.presentToast('Service created successfully', 'done');
  });

  /**
   * Deleting also closes with a record and not with an empty result. An opener can therefore tell
   * a deletion, which returns a service, from a dialog that was left without one.
   */
  delete = userAction(async () => {
    const stored = await this.model.delete(this.fields());
    if (stored) this.page.close(stored);
  });
}
