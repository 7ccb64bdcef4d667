/*
 * Shows the older part form as a page on top of the part form model. The model holds the form
 * values and the garage settings, and the page reads from the garage whether tax is shown and
 * stock can be edited. Saving and deleting hand the fields component to the model and close the
 * page only on a truthy result. Stock is edited on a page of its own, which is opened with data
 * that the model prepares.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { sellingPriceLabel } from '#blocks/tax/rates-include-tax';
import { TaxFieldComponent } from '#blocks/tax/tax-field.component';
import { PartFieldsComponent } from '../part-form/part-fields.component';
import { PartFormModel } from '../part-form/part-form-model';
import { olderManufacturerPicker } from '../dialogs';

/**
 * The part form of the older list. It has only one tax and no margin. If the user changes the sales price here, the part loses the margin
 * that was set in the newer form.
 */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    PartFieldsComponent,
    NumberFieldDirective,
    TaxFieldComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonInput,
    IonItem,
    IonToggle,
  ],
  templateUrl: './add-part-modal.page.html',
})
export default class AddPartModalPage {
  private readonly navigation = inject(NavigationService);
  private readonly fields = viewChild.required(PartFieldsComponent);
  readonly page = pageRef<PageParams['AddPartModalPage']>();
  readonly t = t;
  readonly olderManufacturerPicker = olderManufacturerPicker;

  /**
   * Needs `page` to be set already, and the fields below read from this model, so the order of
   * these lines matters.
   */
  readonly model = new PartFormModel(this.page, { mayLackStock: true });
  readonly form = this.model.form;
  readonly sellingPrice = sellingPriceLabel();
  /**
   * A plain value, read once when the page is created. A later change of the garage setting does
   * not reach an open page.
   */
  readonly canEditStock = this.model.garage.inventory_enabled;
  /**
   * Starts from the garage setting; `!!` turns a missing value into false.
   */
  readonly showsTax = signal(!!this.model.garage.is_tax_applicable);

  ionViewWillEnter(): void {
    this.model.refresh();
  }

  /**
   * A falsy result keeps the page open, so the user can correct the form and try again.
   */
  save = userAction(async () => {
    if (await this.model.save(this.fields())) this.page.close();
  });

  delete = userAction(async () => {
    if (await this.model.delete(this.fields())) this.page.close();
  });

  /**
   * The stock data is awaited first and then spread into the parameters. `goesBack` stands last,
   * so it stays true even if that data has a key of the same name.
   */
  editStock = userAction(async () =>
    this.navigation.push('InventoryAddStockPage', { ...(await this.model.stockToEdit()), goesBack: true }),
  );
}
