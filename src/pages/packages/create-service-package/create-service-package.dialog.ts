import { afterNextRender, ChangeDetectionStrategy, Component, computed, ElementRef, inject, Injector, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { AnalyticsService } from '#core/pages/analytics';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { describeConflicts, toConflicts } from '#core/typed/describe-conflicts';
import { keepTyped } from '#core/typed/keep-typed';
import { LoaderService } from '#core/backend/loader';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { GaragePropertyService } from '#backend/garage-property.service';
import { GarageService } from '#backend/garage.service';
import type { ServicePackage, ServicePackageRequest } from '#backend/packages';
import { PictureFieldComponent } from '#blocks/files/picture-field.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { PriceLimits } from '#blocks/money/price-limits';
import { formatAmount, toNumber } from '#rules/money/rounding';
import { partPicker, servicePicker } from '#pages/pickers/dialogs';
import { packageTypes } from '../dialogs';
import '../icons';
import { packageError } from './package-errors';
import { PACKAGE_NAMES, type PackageDraft, PackageForm } from './package-form';
import { PackageItemsComponent } from './package-items.component';
import { PackageLists } from './package-lists';
import { PackageVehiclesComponent } from './package-vehicles.component';

interface Params {
  /** The package to edit. Undefined for a new one. */
  package_data?: ServicePackage;
  /** Unsaved input from before a reload. `keep` keeps it for the next one, with the package that it is based on. */
  draft?: PackageDraft;
  keep?: (draft: PackageDraft, package_data?: ServicePackage) => void;
}

function openForm(): PackageForm {
  const { package_data, draft } = pageRef<Params>().params;
  const form = new PackageForm(!!inject(StorageService).garage.is_tax_applicable, package_data);
  if (draft) form.restore(draft);
  return form;
}

/** Creates or edits a bundle of services and parts at one price. Closes with the stored package. */
@Component({
  imports: [
    HeaderComponent,
    PackageItemsComponent,
    PackageVehiclesComponent,
    PictureFieldComponent,
    FormsModule,
    NumberFieldDirective,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonTextarea,
    IonToggle,
  ],
  providers: [PackageLists, { provide: PackageForm, useFactory: openForm }],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './create-service-package.dialog.html',
})
export default class CreateServicePackageDialog {
  private readonly service = inject(GarageService);
  private readonly properties = inject(GaragePropertyService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly loader = inject(LoaderService);
  private readonly lists = inject(PackageLists);
  private readonly garageId = this.storage.garage.garage_id;
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly picture = viewChild.required(PictureFieldComponent);
  readonly page = pageRef<Params, ServicePackage>();
  readonly form = inject(PackageForm);
  readonly loadedPackage = this.form.loadedPackage;
  private readonly limits = inject(PriceLimits);
  readonly mayChangePrices = this.limits.rights.mayChangePrices;
  readonly DISCOUNT = this.limits.amountOff(this.form.lowered, () => this.loadedPackage()?.discount);
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly MAX_TEXT_LENGTH = 1000;
  readonly ADD_PHOTO = text('Add photo');

  readonly typeName = computed(() => {
    const { package_type } = this.form.fields();
    return this.lists.types.rows().find(({ category_code }) => category_code === package_type)?.category_name;
  });

  constructor() {
    inject(AnalyticsService).trackView('CreateServicePackagePage');
    askWhileUnsaved(() => this.form.isEdited());
    const { draft, keep } = this.page.params;
    if (keep) keepTyped<PackageDraft>({ keep: ({ typed }) => keep(typed!, this.form.basePackage()) }, () => this.form.draft());
    void this.load();
    if (this.loadedPackage()) this.readLatest().catch(() => undefined);
    else if (!draft) void this.applyProperties();
  }
  private readonly load = userAction(() => Promise.all([this.lists.types.get(), this.lists.taxes.get()]));
  private readonly applyProperties = userAction(async () => this.form.applyProperties(await this.properties.getGarageProperties()));

  readonly isBusy = computed(() => [this.save, this.activate, this.deactivate].some(({ busy }) => busy()));

  chooseType = userAction(async () => {
    const types = await this.lists.types.get();
    const choices = types.map(({ category_name: label, category_code: value }) => ({ label, value }));
    const answer = await this.util.chooseOr('Package type', choices, this.form.fields().package_type, text('Manage package type'));
    if (answer === 'other') await this.manageTypes();
    else if (answer) this.form.set({ package_type: answer.chosen });
  });
  private async manageTypes(): Promise<void> {
    const answer = await this.dialogs.open(packageTypes, { allTypes: this.lists.types.rows() });
    if (!answer) return this.lists.types.reload();
    const { type_data } = answer;
    this.lists.types.rows.update((types) => {
      const at = types.findIndex(({ category_code }) => category_code === type_data.category_code);
      return at < 0 ? [...types, type_data] : types.with(at, type_data);
    });
    this.form.set({ package_type: type_data.category_code });
  }

  selectServices = userAction(async () => {
    const { services } = this.form;
    const picked = await this.dialogs.open(servicePicker, { already_selected: services.rows() });
    if (picked) services.setPickedRows(picked.cart, await this.lists.taxes.get());
  });
  selectParts = userAction(async () => {
    const { parts } = this.form;
    const picked = await this.dialogs.open(partPicker, { already_selected: parts.rows(), part_recommendation: false });
    if (picked) parts.setPickedRows(picked.cart, await this.lists.taxes.get());
  });

  /** Loads the stored package, because the old version would undo price changes of colleagues. */
  private async readLatest(): Promise<void> {
    const id = this.loadedPackage()?.service_package_id;
    if (!id) return;
    const [latest] = (await this.service.getGaragePackagesV1(this.garageId, { package_ids: [id] })).content;
    if (latest) this.form.update(latest);
  }

  save = userAction(() => this.saveAs());
  activate = userAction(() => this.saveAs(true));
  private async saveAs(active?: boolean): Promise<void> {
    await this.loader.during(Promise.all([this.picture().settled(), this.readLatest()]));
    if (!(await this.settle())) return;
    // the rates may have been lowered since the user entered the discount
    const error = packageError(this.form) ?? this.DISCOUNT.refuse!(toNumber(this.form.discount()));
    if (error) return this.refuse(error);
    await this.form.trackSave(this.store(this.form.request(this.garageId, active)));
  }
  /**
   * If a colleague has changed the same fields, the user decides whose version stays. Returns false if the user wants to look at it first.
   */
  private async settle(): Promise<boolean> {
    const theirs = this.form.theirs();
    const keepsMine = !Object.keys(theirs).length || (await this.util.askToKeepMine(describeConflicts(toConflicts(PACKAGE_NAMES, theirs))));
    if (keepsMine === undefined) return false;
    this.form.settle(keepsMine ? {} : theirs);
    return true;
  }
  private async refuse(error: string): Promise<void> {
    this.form.checked.set(true);
    const show = () => this.host.querySelector('.vm-error')?.scrollIntoView({ block: 'center' });
    afterNextRender({ read: show }, { injector: this.injector });
    await this.util.presentToast(error);
  }

  /** Deactivates the package as it is stored, without the user's unsaved input. */
  deactivate = userAction(async () => {
    if (this.form.isEdited() && !(await this.util.confirmLoss())) return;
    await this.loader.during(this.readLatest());
    await this.store(new PackageForm(this.form.isGstActive, this.loadedPackage()).request(this.garageId, false));
  });

  private async store(request: ServicePackageRequest): Promise<void> {
    const id = this.loadedPackage()?.service_package_id;
    const stored = id ? await this.service.updateServicePackage(request, id) : await this.service.createServicePackage(request);
    this.page.close(stored);
    await this.util.presentToast(id ? 'Package updated successfully.' : 'Package created successfully.', 'done');
  }
}
