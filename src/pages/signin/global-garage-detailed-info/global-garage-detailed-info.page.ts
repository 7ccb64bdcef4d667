import { Component, computed, ElementRef, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { DialogService } from '#core/pages/dialogs';
import { EditedRecord } from '#core/typed/edited-record';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { toCapitals, text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { RewriteDirective } from '#shared/rewrite.directive';
import { showField } from '#shared/show-field';
import type { TaxCategory, TaxComponent } from '#backend/lists';
import { StartBackendService } from '#backend/start.service';
import { AccountService } from '#blocks/account/account.service';
import { componentRefusal, lacksComponent } from '#rules/tax/tax-rules';
import { taxCategoryForm } from '#pages/catalogue/dialogs';
import './icons';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { NumberReader, TAX } from '#blocks/money/parse-number';

declare module '#core/session/session' {
  interface Stored {
    /** What the owner of a new garage has typed on this page. It is still there after the app was closed. */
    DRAFT_TAX_SETTINGS: object;
  }
}

const newComponentKey = (tax_category_id: number) => `new in ${tax_category_id}`;

/** Edits whether the garage charges tax, its tax numbers and its tax rates. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    NumberFieldDirective,
    RewriteDirective,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonSpinner,
    IonToggle,
  ],
  templateUrl: './global-garage-detailed-info.page.html',
})
export default class GlobalGarageDetailedInfoPage {
  private readonly backend = inject(StartBackendService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly account = inject(AccountService);
  private readonly util = inject(UtilService);
  private readonly numbers = inject(NumberReader);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly page = pageRef<PageParams['GlobalGarageDetailedInfoPage']>();
  readonly t = t;

  /** Whether the page was opened from the settings, not during the registration of a garage. */
  readonly isEditTax = !!this.page.params.isEditTax;
  readonly isSaudi = this.storage.get('SYSTEM_COUNTRY')?.country_code === 'SA';

  private readonly garage = this.storage.garage;
  readonly edited = new EditedRecord(this.isEditTax ? this.page : this.draft(), {
    initial: this.garage,
    read: () => this.backend.getGarageByGarageId(this.garage.garage_id),
    toForm: ({ is_tax_applicable, tax_number = '', group_tax_number = '' }) => ({
      is_tax_applicable: this.isSaudi || !!is_tax_applicable,
      tax_number,
      group_tax_number,
      rate: '',
    }),
    names: {
      withValue: { tax_number: text('Tax registration number'), group_tax_number: text('Group tax number') },
      withoutValue: { is_tax_applicable: text('Tax applicable') },
    },
  });
  readonly capitals = toCapitals;

  /** All tax categories, active or not. Undefined until they are loaded. */
  readonly categories = signal<TaxCategory[] | undefined>(undefined);
  /** A tax category without a rate. New garages have one if their country has no single tax rate. */
  readonly unrated = computed(() => this.categories()?.find((category) => lacksComponent([category])));
  readonly TAX = TAX;
  /**
   * Tax components that were refused or couldn't be saved. The dialog shows them again. The key is the component's id, or `newComponentKey`
   * for a new one, which is removed when its category has a component of this name.
   */
  private readonly unsaved = new Map<number | string, Record<'name' | 'value' | 'description', string>>();

  constructor() {
    void this.getAllCategories();
    // during the registration there is no way back, and the input is kept
    if (this.isEditTax) askBeforeLeaving(() => this.confirmLeaving());
  }

  private async confirmLeaving(): Promise<boolean> {
    const { is_tax_applicable, active } = this.edited.record();
    const category = is_tax_applicable && active && this.unrated();
    if (category && !(await this.confirmUntaxed(category))) {
      showField(this.host, 'rate');
      return false;
    }
    return !this.edited.typed() || this.util.confirmLoss();
  }
  private confirmUntaxed({ tax_name }: TaxCategory): Promise<boolean> {
    const message = t('"{{name}}" has no rate. Until you add one, parts and services with this tax are billed without tax.', {
      name: tax_name,
    });
    return this.util.confirm('Please add tax component', message, 'Leave', 'Cancel', true);
  }

  private draft() {
    const key = 'DRAFT_TAX_SETTINGS';
    return { params: this.storage.get(key) ?? {}, keep: (typed: object) => void this.storage.set(key, typed) };
  }

  ionViewWillEnter(): void {
    this.edited.refresh();
  }

  getAllCategories = userAction(() => this.readCategories());

  private async readCategories(): Promise<void> {
    const categories = await this.backend.getGarageTaxCategories(this.garage.garage_id, true);
    for (const { tax_category_id, tax_component_list } of categories) {
      const typed = this.unsaved.get(newComponentKey(tax_category_id));
      // the component was saved, only the response was lost
      if (tax_component_list.some(({ tax_component_name }) => tax_component_name === typed?.name.trim()))
        this.unsaved.delete(newComponentKey(tax_category_id));
    }
    this.categories.set(categories);
  }

  onCreateNewCategoryClick = userAction(async () => {
    await this.dialogs.open(taxCategoryForm, { all: this.categories() });
    await this.getAllCategories();
  });

  onEditCategoryClick = userAction(async (category_data: TaxCategory) => {
    await this.dialogs.open(taxCategoryForm, { category_data, all: this.categories() });
    await this.getAllCategories();
  });

  onCreateComponentClick = userAction(async (category: TaxCategory) => {
    const entered = await this.enterComponent(text('Create component'), newComponentKey(category.tax_category_id));
    if (!entered) return;
    await this.addComponent(category, entered);
    this.unsaved.delete(newComponentKey(category.tax_category_id));
    await this.util.presentToast('Tax component created successfully', 'done');
  });

  private async addComponent(category: TaxCategory, entered: TaxComponent): Promise<void> {
    const component = await this.reloadOnFailure(this.backend.createTaxComponent(category.tax_category_id, entered));
    this.categories.update((all) =>
      all?.map((taxCategory) =>
        taxCategory === category ? { ...taxCategory, tax_component_list: [...taxCategory.tax_component_list, component] } : taxCategory,
      ),
    );
  }

  onEditTaxComponentClick = userAction(async (category: TaxCategory, component: TaxComponent) => {
    const entered = await this.enterComponent(text('Edit component'), component.tax_component_id!, component);
    if (!entered) return;
    const { tax_component_id, updated_at } = component;
    await this.reloadOnFailure(this.backend.updateTaxComponent(category.tax_category_id, tax_component_id!, { ...entered, updated_at }));
    this.unsaved.delete(tax_component_id!);
    await this.util.presentToast('Tax component updated successfully', 'done');
    await this.getAllCategories();
  });

  onDeleteComponentClick = userAction(async ({ tax_component_id }: TaxComponent) => {
    if (!(await this.util.confirm('Are you sure?', 'Do you agree to delete this tax component?', 'Yes', 'No', true))) return;
    await this.reloadOnFailure(this.backend.deleteTaxComponent(tax_component_id!));
    // loaded before the message, so that a user who leaves at once is asked about a category without a rate
    await this.getAllCategories();
    await this.util.presentToast('Component deleted successfully', 'done');
  });

  /**
   * Reads the taxes again after a failure. If only the response was lost, the change has been saved, and a rate that is sent again would be
   * charged twice.
   */
  private async reloadOnFailure<T>(change: Promise<T>): Promise<T> {
    return change.catch((error: unknown) => {
      void this.getAllCategories();
      throw error;
    });
  }

  private async enterComponent(header: string, subject: number | string, stored?: TaxComponent): Promise<TaxComponent | undefined> {
    const typed = this.unsaved.get(subject);
    const entered = await this.util.fill(
      header,
      {
        name: { placeholder: text('Name*'), value: typed?.name ?? stored?.tax_component_name },
        value: this.numbers.promptField({ placeholder: text('Tax % value*'), value: typed?.value ?? stored?.value }, TAX),
        description: { placeholder: text('Enter description'), value: typed?.description ?? stored?.description },
      },
      text('Add'),
    );
    if (!entered) {
      this.unsaved.delete(subject);
      return undefined;
    }
    this.unsaved.set(subject, entered);
    const { number } = this.numbers.parse(entered.value, TAX);
    const refusal = componentRefusal({ ...entered, value: String(number ?? '') });
    if (refusal) {
      await this.util.presentToast(refusal);
      return undefined;
    }
    return { tax_component_name: entered.name.trim(), value: number!, description: entered.description };
  }

  save = userAction(async () => {
    const garage = await this.edited.latest();
    const { is_tax_applicable, group_tax_number, rate, ...form } = this.edited.form();
    const tax_number = form.tax_number.trim();
    if (is_tax_applicable && !tax_number) return this.util.presentToast('Please enter tax registration number');
    if (is_tax_applicable && garage.active) {
      if (!this.categories()) await this.readCategories();
      const category = this.unrated();
      if (category && rate) {
        await this.addComponent(category, { tax_component_name: category.tax_name, value: Number(rate) });
        this.edited.set({ rate: '' });
      }
      if (this.unrated()) {
        showField(this.host, 'rate');
        return this.util.presentToast('Please add tax component');
      }
    }
    this.edited.markSaved(
      await this.edited.trackSave(this.account.updateGarage({ ...garage, is_tax_applicable, tax_number, group_tax_number })),
    );
    await this.util.presentToast('Garage info updated successfully', 'done');
    if (this.isEditTax) return this.navigation.setRoot('TabsPage');
    this.storage.set('REGISTRATION_STEP', 'ExtraInformationPage');
    await this.navigation.push('ExtraInformationPage');
  });
}
