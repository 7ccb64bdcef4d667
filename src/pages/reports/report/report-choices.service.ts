import { inject, Injectable } from '@angular/core';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { StorageService } from '#core/session/session';
import { UtilService } from '#core/messages/util';
import type { GarageUser } from '#core/session/records';
import type { CustomerData } from '#backend/customers';
import { CustomerService } from '#backend/customer.service';
import { GarageService } from '#backend/garage.service';
import type { GarageVendor } from '#backend/vendors';
import { categoryPicker } from '#blocks/catalogue-import/dialogs';
import { customerPicker } from '#blocks/customers/dialogs';
import { expenseHeadPicker } from '#pages/finance/dialogs';
import { vendorPicker } from '#blocks/vendors/dialogs';
import { vendorsPicker } from '#pages/vendors/dialogs';
import { techniciansPicker } from '../dialogs';
import { type PickedAnswer, type PickedItem, pickedItems } from './picked';
import type { Source } from './report';

type ChoiceDialog = (
  label: string,
  previous: PickedAnswer | undefined,
  outlets: readonly PickedItem[],
) => Promise<PickedAnswer | undefined>;

/** The dialogs in which users choose what a report is about. They return undefined if the user closes them without a choice. */
@Injectable({ providedIn: 'root' })
export class ReportChoicesService {
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly customers = inject(CustomerService);
  private readonly garages = inject(GarageService);
  private readonly storage = inject(StorageService);

  private readonly sources: Record<Source, ChoiceDialog> = {
    customer: async (_, previous) => {
      const selectedCustomers = previous && [previous.record as CustomerData];
      const [customer] = (await this.dialogs.open(customerPicker, { selectedCustomers })) ?? [];
      return customer && { value: customer.user_id, name: customer.display_name, record: customer };
    },
    vendor: async (_, previous) => {
      const vendor = await this.dialogs.open(vendorPicker, {
        selectedVendor: previous?.record as GarageVendor | undefined,
        isAccount: true,
      });
      return vendor ? { value: vendor.garage_vendor_id, name: vendor.vendor_name, record: vendor } : undefined;
    },
    vendors: async (_, previous) => {
      const vendors = await this.dialogs.open(vendorsPicker, { selected: previous?.record as GarageVendor[] | undefined });
      const name = vendors?.map(({ vendor_name }) => vendor_name).join(', ');
      return vendors && { value: vendors.map(({ garage_vendor_id }) => garage_vendor_id), name: name!, record: vendors };
    },
    expenseHead: async (_, previous) => {
      const head = await this.dialogs.open(expenseHeadPicker, { selectedExpenseHeadName: previous?.name });
      return head && { value: [String(head.expense_head_id)], name: head.expense_head_name };
    },
    partCategory: () => this.category('PART'),
    serviceCategory: () => this.category('SERVICE'),
    technicians: (_, previous) => this.technicians(previous),
    outletTechnicians: (_, previous, outlets) =>
      this.technicians(
        previous,
        outlets.map(({ value }) => Number(value)),
      ),
    customerTags: (label, previous) =>
      this.loadAndChoose(label, previous, async () => {
        const tags = await this.customers.getAllCustomerTag(this.storage.garage.garage_id);
        return tags.map(({ tag_id, tag_name }) => ({ value: tag_id!, name: tag_name }));
      }),
    garageTags: (label, previous) =>
      this.loadAndChoose(label, previous, async () => {
        const tags = await this.garages.getGarageTags();
        return tags.map(({ tag_id, tag_name }) => ({ value: tag_id!, name: tag_name }));
      }),
    outletTags: (label, previous, outlets) =>
      this.loadAndChoose(label, previous, async () => {
        const tags = await this.garages.getMultiGarageTags(outlets.map(({ value }) => Number(value)));
        return tags.map(({ tag_id, tag_name, garage_id }) => {
          const outlet = outlets.find(({ value }) => value === garage_id);
          return { value: tag_id!, name: `${tag_name} (${outlet?.name})`, outlets: [garage_id!] };
        });
      }),
  };

  /** `outlets` are the chosen branches. Some sources offer only their items. */
  pick(
    source: Source,
    label: string,
    previous: PickedAnswer | undefined,
    outlets: readonly PickedItem[],
  ): Promise<PickedAnswer | undefined> {
    if (source.startsWith('outlet') && !outlets.length)
      return this.util.presentToast('Please select at least one outlet').then(() => undefined);
    return this.sources[source](label, previous, outlets);
  }

  async chooseSome(label: string, items: readonly PickedItem[], previous?: PickedAnswer): Promise<PickedAnswer | undefined> {
    if (!items.length) return void this.util.presentToast('Nothing to choose from');
    const choices = items.map(({ value, name }) => ({ value, label: name }));
    const chosen = await this.util.chooseSome(label, choices, previous?.parts?.map(({ value }) => value) ?? []);
    return chosen && pickedItems(items.filter(({ value }) => chosen.includes(value)));
  }

  private async loadAndChoose(label: string, previous: PickedAnswer | undefined, load: () => Promise<PickedItem[]>) {
    return this.chooseSome(label, await this.loader.during(load()), previous);
  }

  private async technicians(previous?: PickedAnswer, garage_ids?: number[]): Promise<PickedAnswer | undefined> {
    const selected = previous?.parts?.map(({ value, name, outlets }): GarageUser => {
      return { user_id: Number(value), display_name: name, garage_id: outlets?.join() };
    });
    const users = await this.dialogs.open(techniciansPicker, { selected, garage_ids });
    return (
      users &&
      pickedItems(
        users.map(({ user_id, display_name = '', garage_id }) => ({
          value: user_id,
          name: display_name,
          outlets: String(garage_id ?? '')
            .split(',')
            .map(Number),
        })),
      )
    );
  }

  private async category(type: 'PART' | 'SERVICE'): Promise<PickedAnswer | undefined> {
    const chosen = await this.dialogs.open(categoryPicker, { type, allow_leaf_selection_only: false });
    return chosen && { value: chosen.selectedNode.id, name: chosen.selectedNode.name };
  }
}
