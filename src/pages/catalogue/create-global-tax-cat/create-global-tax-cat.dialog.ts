/*
 * Edits the name and active state of a tax category, or creates one from a name and a percentage.
 * The presence of `category_data` decides which of the two it is, both in the template and in
 * `save`. `save` checks the name first, then hands over to `create` or `update`, and closes with
 * the record they return. A check that fails shows a message and leaves the dialog open.
 */
import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { continueIfStored } from '#core/backend/changed-meanwhile';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { isSameName } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import type { TaxCategory } from '#backend/lists';
import { StartBackendService } from '#backend/start.service';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { TAX } from '#blocks/money/parse-number';

/** Creates or renames a tax category. A new one gets a single component with the whole percentage. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonInput, IonItem, IonToggle, NumberFieldDirective],
  template: `
    <app-header [headerTitle]="t('Tax category')" />
    <ion-input [label]="t('Category name') + ' *'" labelPlacement="stacked" [(ngModel)]="name" />
    @if (category) {
      <ion-item
        ><ion-toggle [(ngModel)]="active">{{ t('Active') }}</ion-toggle></ion-item
      >
    } @else {
      <ion-input labelPlacement="stacked" [label]="t('Tax %') + ' *'" [kind]="TAX" [appNumber]="percent()" (typed)="percent.set($event)" />
    }
    <div class="vm-foot">
      <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t('Save') }}</ion-button>
    </div>
  `,
})
export default class CreateGlobalTaxCatDialog {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ category_data?: TaxCategory; all?: readonly TaxCategory[] }, TaxCategory>();
  readonly t = t;

  /**
   * Fixed for the life of the dialog: undefined means that a new category is created.
   */
  readonly category = this.page.params.category_data;
  readonly name = signal(this.category?.tax_name ?? '');
  readonly active = signal(this.category?.active ?? true);
  readonly TAX = TAX;
  /**
   * Kept as text, as the number field reports it, and turned into a number only in `create`.
   */
  readonly percent = signal('');

  constructor() {
    // Lists the three values the user can change here. A new input needs its signal in this list,
    // or its changes are not part of the question before leaving.
    askBeforeLosing(() => [this.name(), this.active(), this.percent()]);
  }

  /**
   * The name is trimmed before both checks, so a name of spaces only counts as empty.
   */
  save = userAction(async () => {
    const tax_name = this.name().trim();
    if (!tax_name) return this.util.presentToast('Please enter name');
    // The category being edited is skipped by object identity, so `category_data` must be the same
    // object as its entry in `all`; a copy would clash with its own name. Without `all`, the
    // result is undefined and no name counts as taken.
    const isTaken = this.page.params.all?.some(
      (taxCategory) => taxCategory !== this.category && isSameName(taxCategory.tax_name, tax_name),
    );
    if (isTaken) return this.util.presentToast('This name already exists');
    // `create` gives undefined when the percentage is not usable, and the dialog then stays open.
    const saved = this.category ? await this.update(this.category, tax_name) : await this.create(tax_name);
    if (saved) this.page.close(saved);
  });

  private async create(tax_name: string): Promise<TaxCategory | undefined> {
    // Empty text becomes 0 and text that is no number becomes NaN. Both are falsy, so they are
    // refused together with a typed 0.
    const value = Number(this.percent());
    if (!value) return void this.util.presentToast('Please enter tax %');
    // The single component repeats the category's name and carries the full rate: 'Local' with
    // '18' gives one component 'Local' with the value 18.
    const tax_components = [{ tax_component_name: tax_name, value }];
    const garage_id = this.storage.get('GARAGE_INFO')?.garage_id;
    const creation = this.backend.createTaxCategory({ tax_name, tax_components, garage_id, active: true });
    // The callback covers a creation that turns out to be stored already: it closes the dialog
    // with that first record and says so, instead of reporting a new category.
    const created = await continueIfStored(creation, (first) => {
      this.page.close(first);
      void this.util.presentToast('This is already saved');
    });
    await this.util.presentToast('Tax category created successfully', 'done');
    return created;
  }

  /**
   * Takes the id, `hsn_or_sac` and `updated_at` from the category as it was opened. They go back
   * unchanged, since this dialog has no inputs for them; only the name and the active state come
   * from the form.
   */
  private async update({ tax_category_id, hsn_or_sac, updated_at }: TaxCategory, tax_name: string): Promise<TaxCategory> {
    const category = { tax_name, active: this.active(), hsn_or_sac, updated_at };
    const updated = await this.backend.updateTaxCategory(tax_category_id, category);
    await this.util.presentToast('Tax category updated successfully', 'done');
    return updated;
  }
}
