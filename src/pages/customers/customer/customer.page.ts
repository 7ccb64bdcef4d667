import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { trackChanges } from '#core/backend/http';
import { userAction } from '#core/backend/busy';
import { isDesktop } from '#core/screen/device';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import { PEOPLE, type CustomerData } from '#backend/customers';
import { ContactService } from '#blocks/customers/contact.service';
import { CustomerPagesService } from '#blocks/customers/customer-pages.service';
import { customerQuery } from '#rules/customers/phone-number';
import '../icons';

/** Lists all customers of the garage. */
@Component({
  imports: [IonButton, IonIcon, ListPageComponent],
  templateUrl: './customer.page.html',
})
export default class CustomerPage {
  private readonly customers = inject(CustomerService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly pages = inject(CustomerPagesService);
  readonly contact = inject(ContactService);
  private readonly storage = inject(StorageService);
  private readonly garageId = this.storage.garage.garage_id;
  private readonly phoneCode = this.storage.get('SYSTEM_COUNTRY')?.phone_code;
  readonly isDesktop = isDesktop();
  readonly canAdd = this.navigation.canAccess('AddCustomerPage');
  readonly t = t;

  readonly query = signal('');
  readonly tags = signal<number[]>([]);
  private readonly allTags = new OptionList(() => this.customers.getAllCustomerTag(this.garageId));

  /** The names of the chosen tags. Empty during a search, which finds customers regardless of their tags. */
  readonly filteredBy = computed(() => {
    const chosen = this.query() ? [] : this.allTags.items().filter(({ tag_id }) => this.tags().includes(tag_id!));
    return chosen.map(({ tag_name }) => tag_name).join(', ');
  });

  readonly list = reloadingList(
    () => ({ searchText: this.query(), tag_ids: this.tags() }),
    async (page_number, { searchText, tag_ids }) => {
      const { customer_list: rows, last } = searchText
        ? await this.customers.searchCustomerLuceneV2(this.garageId, page_number, customerQuery(searchText, this.phoneCode))
        : await this.customers.getGarageCustomerV2(this.garageId, { page_number, tag_ids });
      return { rows, last };
    },
  );

  chooseTags = userAction(async () => {
    const choices = (await this.allTags.get()).map(({ tag_id, tag_name }) => ({ label: tag_name, value: tag_id! }));
    const tags = await this.util.chooseSome('Select customer tag', choices, this.tags());
    if (!tags) return;
    this.tags.set(tags);
    this.query.set('');
  });

  open = userAction((customer: CustomerData) => this.navigation.push('CustomerDetails', { customer }));

  add = userAction(() => this.navigation.push('AddCustomerPage'));

  private readonly hasChanged = trackChanges(PEOPLE);
  ionViewWillEnter(): void {
    if (this.hasChanged()) void this.list.refresh();
  }

  showMenu = userAction((customer: CustomerData) =>
    this.util.showActions(customer.display_name, [
      { text: text('Activity log'), icon: 'history', run: () => this.pages.openActivityLog(customer) },
      { text: text('Add note'), icon: 'note', run: () => this.contact.addNote({ type: 'CUSTOMER', type_id: customer.user_id }) },
    ]),
  );
}
