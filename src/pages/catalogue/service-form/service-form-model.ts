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
  clear,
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
  /** What a new service may be called: it was searched for. */
  name?: string;
  typed?: Partial<ServiceForm>;
}

const NEW: Partial<ServiceMaster> = {};

/** Creates, changes or deletes one service of the garage. Must be made where its screen is built. */
export class ServiceFormModel {
  private readonly backend = inject(GarageInventoryService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;

  /** The service that is edited; none while a new one is made. */
  readonly service;
  readonly edited;
  /** A new service begins with the garage's first tax category. */
  readonly form = computed((): ServiceForm => {
    const [tax] = this.garage.is_tax_applicable && !this.service ? this.taxes() : [];
    const form = this.edited.form();
    return tax && !form.tax_category_id ? { ...form, ...taxOfService(tax, form.sac) } : form;
  });
  readonly isTaxed = signal(!!this.garage.is_tax_applicable);
  readonly taxes = signal<readonly TaxCategory[]>([]);
  private taxesRead?: Promise<void>;
  readonly tax = computed(() => this.taxes().find(({ tax_category_id }) => tax_category_id === this.form().tax_category_id));
  /** Brands that are chosen before the stored ones have come would take their place. */
  readonly isFitmentKnown;

  constructor(page: Pick<PageRef<ServiceFormParams>, 'params' | 'keep'>) {
    this.service = page.params.mode === 'EDIT' ? page.params.service_data : undefined;
    this.edited = new EditedRecord(page, {
      held: this.service ?? NEW,
      read: async () => (this.service ? this.read(this.service.service_id) : NEW),
      toForm: (stored) => ({ ...serviceForm(stored), ...(stored === NEW && { service_name: page.params.name ?? '' }) }),
      names: SERVICE_NAMES,
      lists: SERVICE_LISTS,
    });
    this.isFitmentKnown = signal(!this.service);
    askWhileUnsaved(() => this.edited.typed());
  }

  /** Reads the service and the taxes again, at each entry of the screen. */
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
    // the picker has a list of its own, which may be newer
    this.taxes.update((taxes) =>
      taxes.some((taxCategory) => taxCategory.tax_category_id === tax.tax_category_id) ? taxes : [...taxes, tax],
    );
    this.edited.set(taxOfService(tax, this.edited.record().sac ?? ''));
  }

  /** The stored service. Undefined when it wasn't stored, and the user knows why. */
  async save(fields: FormFields, isDeletion = false): Promise<ServiceMaster | undefined> {
    await Promise.all([fields.settled(), this.taxesRead]);
    const stored = await this.edited.latest();
    // whatever is wrong in the form needn't be put right for a service that goes
    const form = isDeletion ? serviceForm(stored) : this.form();
    const error = isDeletion ? undefined : serviceError(form);
    if (error) {
      fields.show(error.field);
      return void this.util.presentToast(error.message);
    }
    if (!isDeletion && !isCleared(form, stored) && !(await this.clear(form))) return undefined;
    const whole = serviceRequest(form, this.garage.garage_id, stored);
    // the form keeps its own value: a refused deletion must not be made up for by the next save
    const request = isDeletion ? deletionOf(whole) : whole;
    const saved = this.service
      ? await this.edited.sending(this.backend.updateGarageService(this.service.service_id, request))
      : await this.backend.createGarageService(request);
    this.edited.take(this.service ? { ...saved, vehicles: request.vehicles } : NEW);
    if (!isDeletion) tellUntaxed(this.util, this.garage, form);
    return saved;
  }

  /** Undefined when it wasn't deleted after all. */
  async delete(fields: FormFields): Promise<ServiceMaster | undefined> {
    const isSure = await this.util.confirm('Are you sure?', 'Do you want to delete this service?', 'Yes', 'No', true);
    return isSure ? this.save(fields, true) : undefined;
  }

  /**
   * Whether the service may have a name that is taken. Asked once for each name: after a lost answer it might be the service itself that
   * has it.
   */
  private async clear(form: ServiceForm): Promise<boolean> {
    const isTaken = await this.backend.checkServicePresent(
      this.garage.garage_id,
      form.service_name,
      form.service_number,
      this.service?.service_id,
    );
    if (isTaken && !(await confirmDuplicate(this.util, 'SERVICE'))) return false;
    this.edited.set(clear(form));
    return true;
  }
}
