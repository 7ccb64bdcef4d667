import { computed, inject, signal } from '@angular/core';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { EditedRecord } from '#core/typed/edited-record';
import type { PageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';
import type { ServiceMaster } from '#backend/catalogue';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { TaxCategory } from '#backend/lists';
import { deletionOf } from '#rules/catalogue/deletion';
import type { FormFields } from '#rules/catalogue/form-fields';
import {
  markChecked,
  isCleared,
  SERVICE_LISTS,
  SERVICE_NAMES,
  serviceError,
  type ServiceForm,
  serviceForm,
  serviceRequest,
  taxOfService,
} from '#rules/catalogue/service-form';
import { confirmDuplicate } from '../duplicate';
import { tellUntaxed } from '../tell-untaxed';

export interface ServiceFormParams {
  mode: 'CREATE' | 'EDIT';
  service_data?: ServiceMaster;
  /** The suggested name of a new service: the text that the user has searched for. */
  name?: string;
  typed?: Partial<ServiceForm>;
}

const NEW: Partial<ServiceMaster> = {};

/** Creates, edits or deletes a service of the garage. Must be created in an injection context. */
export class ServiceFormModel {
  private readonly backend = inject(GarageInventoryService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;

  /** The edited service. Undefined for a new one. */
  readonly service;
  readonly edited;
  /** A new service gets the garage's first tax category. */
  readonly form = computed((): ServiceForm => {
    const [tax] = this.garage.is_tax_applicable && !this.service ? this.taxes() : [];
    const form = this.edited.form();
    return tax && !form.tax_category_id ? { ...form, ...taxOfService(tax, form.sac) } : form;
  });
  readonly isTaxed = signal(!!this.garage.is_tax_applicable);
  readonly taxes = signal<readonly TaxCategory[]>([]);
  private taxesRead?: Promise<void>;
  readonly tax = computed(() => this.taxes().find(({ tax_category_id }) => tax_category_id === this.form().tax_category_id));
  /** Whether the stored vehicles are loaded. Brands chosen before that would replace them. */
  readonly isFitmentKnown;

  constructor(page: Pick<PageRef<ServiceFormParams>, 'params' | 'keep'>) {
    this.service = page.params.mode === 'EDIT' ? page.params.service_data : undefined;
    this.edited = new EditedRecord(page, {
      initial: this.service ?? NEW,
      read: async () => (this.service ? this.read(this.service.service_id) : NEW),
      toForm: (stored) => ({ ...serviceForm(stored), ...(stored === NEW && { service_name: page.params.name ?? '' }) }),
      names: SERVICE_NAMES,
      lists: SERVICE_LISTS,
    });
    this.isFitmentKnown = signal(!this.service);
    askWhileUnsaved(() => this.edited.typed());
  }

  /** Reads the service and the taxes again each time the form is shown. */
  refresh(): void {
    this.edited.refresh();
    this.taxesRead = this.backend.getGarageTaxCategories().then(
      (taxes) => this.taxes.set(taxes),
      () => undefined,
    );
  }

  private async read(service_id: number): Promise<Partial<ServiceMaster>> {
    const [[service], vehicles] = await Promise.all([
      this.backend.getServicesByIds([service_id]),
      this.backend.getVehicleForServicetId(service_id),
    ]);
    this.isFitmentKnown.set(true);
    return { ...service, vehicles };
  }

  chooseTax(tax: TaxCategory): void {
    // the picker loads its own list, which may be newer
    this.taxes.update((taxes) =>
      taxes.some((taxCategory) => taxCategory.tax_category_id === tax.tax_category_id) ? taxes : [...taxes, tax],
    );
    this.edited.set(taxOfService(tax, this.edited.record().sac ?? ''));
  }

  /** Returns the saved service, or undefined if it wasn't saved and the user was told why. */
  async save(fields: FormFields, isDeletion = false): Promise<ServiceMaster | undefined> {
    await Promise.all([fields.settled(), this.taxesRead]);
    const stored = await this.edited.latest();
    // a service can be deleted although the form contains errors
    const form = isDeletion ? serviceForm(stored) : this.form();
    const error = isDeletion ? undefined : serviceError(form);
    if (error) {
      fields.show(error.field);
      return void this.util.presentToast(error.message);
    }
    if (!isDeletion && !isCleared(form, stored) && !(await this.confirmIfDuplicate(form))) return undefined;
    const fullRequest = serviceRequest(form, this.garage.garage_id, stored);
    // the form itself isn't changed, because after a refused deletion the next save would delete the service
    const request = isDeletion ? deletionOf(fullRequest) : fullRequest;
    const saved = this.service
      ? await this.edited.trackSave(this.backend.updateGarageService(this.service.service_id, request))
      : await this.backend.createGarageService(request);
    this.edited.markSaved(this.service ? { ...saved, vehicles: request.vehicles } : NEW);
    if (!isDeletion) tellUntaxed(this.util, this.garage, form);
    return saved;
  }

  /** Returns undefined if the service wasn't deleted. */
  async delete(fields: FormFields): Promise<ServiceMaster | undefined> {
    const isSure = await this.util.confirm('Are you sure?', 'Do you want to delete this service?', 'Yes', 'No', true);
    return isSure ? this.save(fields, true) : undefined;
  }

  /**
   * Asks for confirmation if another service has the same name or number. Asks only once for each name, because after a lost response the
   * other service may be this one.
   */
  private async confirmIfDuplicate(form: ServiceForm): Promise<boolean> {
    const isTaken = await this.backend.checkServicePresent(
      this.garage.garage_id,
      form.service_name,
      form.service_number,
      this.service?.service_id,
    );
    if (isTaken && !(await confirmDuplicate(this.util, 'SERVICE'))) return false;
    this.edited.set(markChecked(form));
    return true;
  }
}
