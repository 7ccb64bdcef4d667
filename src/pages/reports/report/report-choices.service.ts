import { inject, Injectable } from '@angular/core';
import { DialogService } from '../../../app/core/dialogs';
import { LoaderService } from '../../../app/core/loader';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { type Choice, UtilService } from '../../../app/core/util';
import type { CustomerData } from '../../../backend/customers';
import { CustomerService } from '../../../backend/customer.service';
import { GarageService } from '../../../backend/garage.service';
import type { GarageVendor } from '../../../backend/vendors';
import { isTechnician } from '../../../domain/labour/work';
import { categoryPicker } from '../../catalogue-import/dialogs';
import { customerPicker } from '../../customers/dialogs';
import { expenseHeadPicker } from '../../finance/dialogs';
import { vendorPicker, vendorsPicker } from '../../vendors/dialogs';
import type { Source } from './report';

export interface Picked {
  /** As the request takes it. */
  value: unknown;
  /** As people read it. */
  name: string;
  /** What the dialog starts from the next time. */
  record?: unknown;
}

/** The dialogs in which people choose what a report is about. Closed without a choice, they give undefined. */
@Injectable({ providedIn: 'root' })
export class ReportChoicesService {
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly customers = inject(CustomerService);
  private readonly garages = inject(GarageService);
  private readonly storage = inject(StorageService);

  private readonly sources: Record<Source, (label: string, former?: Picked) => Promise<Picked | undefined>> = {
    customer: async (_, former) => {
      const selectedCustomers = former && [former.record as CustomerData];
      const [customer] = (await this.dialogs.open(customerPicker, { selectedCustomers })) ?? [];
      return customer && { value: customer.user_id, name: customer.display_name, record: customer };
    },
    vendor: async (_, former) => {
      const vendor = await this.dialogs.open(vendorPicker, { selectedVendor: former?.record as GarageVendor | undefined, isAccount: true });
      return vendor ? { value: vendor.garage_vendor_id, name: vendor.vendor_name, record: vendor } : undefined;
    },
    vendors: async (_, former) => {
      const vendors = await this.dialogs.open(vendorsPicker, { selected: former?.record as GarageVendor[] | undefined });
      const name = vendors?.map(({ vendor_name }) => vendor_name).join(', ');
      return vendors && { value: vendors.map(({ garage_vendor_id }) => garage_vendor_id), name: name!, record: vendors };
    },
    expenseHead: async (_, former) => {
      const head = await this.dialogs.open(expenseHeadPicker, { selectedExpenseHeadName: former?.name });
      return head && { value: [String(head.expense_head_id)], name: head.expense_head_name };
    },
    partCategory: () => this.category('PART'),
    serviceCategory: () => this.category('SERVICE'),
    technicians: (label, former) =>
      this.several(label, former, async () => {
        const users = (await this.garages.getAllGarageUsers()).filter((user) => user.is_active && isTechnician(user));
        return users.map(({ user_id, display_name }) => ({ value: user_id, label: display_name ?? '' }));
      }),
    customerTags: (label, former) =>
      this.several(label, former, async () => {
        const tags = await this.customers.getAllCustomerTag(this.storage.get('GARAGE_INFO')!.garage_id);
        return tags.map(({ tag_id, tag_name }) => ({ value: tag_id!, label: tag_name }));
      }),
    garageTags: (label, former) =>
      this.several(label, former, async () => {
        const tags = await this.garages.getGarageTags();
        return tags.map(({ tag_id, tag_name }) => ({ value: tag_id!, label: tag_name }));
      }),
  };

  pick(source: Source, label: string, former?: Picked): Promise<Picked | undefined> {
    return this.sources[source](label, former);
  }

  async some<T>(label: string, choices: readonly Choice<T>[], former?: Picked): Promise<Picked | undefined> {
    if (!choices.length) return void this.util.presentToast('Nothing to choose from');
    const chosen = await this.util.chooseSome(label, [...choices], (former?.value as T[] | undefined) ?? []);
    if (!chosen) return;
    const names = choices.filter(({ value }) => chosen.includes(value)).map((one) => t(one.label).replace(/\s+/g, ' '));
    return { value: chosen, name: names.join(', ') };
  }

  private async several(label: string, former: Picked | undefined, load: () => Promise<Choice<number>[]>) {
    return this.some(label, await this.loader.during(load()), former);
  }

  private async category(type: 'PART' | 'SERVICE'): Promise<Picked | undefined> {
    const chosen = await this.dialogs.open(categoryPicker, { type, allow_leaf_selection_only: false });
    return chosen && { value: chosen.selectedNode.id, name: chosen.selectedNode.name };
  }
}
