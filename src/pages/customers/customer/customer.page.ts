import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { changesIn } from '#core/backend/http';
import { userAction } from '#core/backend/busy';
import { isDesktop } from '#core/screen/device';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { SideList } from '#core/typed/side-list';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { askedList } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import { PEOPLE, type CustomerData } from '#backend/customers';
import { ContactService } from '#blocks/customers/contact.service';
import { CustomerPagesService } from '#blocks/customers/customer-pages.service';
import { customerQuery } from '#rules/customers/phone-number';
import '../icons';

/** Everybody who has a vehicle here. */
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
  private readonly allTags = new SideList(() => this.customers.getAllCustomerTag(this.garageId));

  /** A search goes through all customers, whatever their tags. */
  readonly filteredBy = computed(() => {
    const chosen = this.query() ? [] : this.allTags.items().filter(({ tag_id }) => this.tags().includes(tag_id!));
    return chosen.map(({ tag_name }) => tag_name).join(', ');
  });

  readonly list = askedList(
    () => ({ sought: this.query(), tag_ids: this.tags() }),
    async (page_number, { sought, tag_ids }) => {
      const { customer_list: rows, last } = sought
        ? await this.customers.searchCustomerLuceneV2(this.garageId, page_number, customerQuery(sought, this.phoneCode))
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

  private readonly hasNews = changesIn(PEOPLE);
  ionViewWillEnter(): void {
    if (this.hasNews()) void this.list.refresh();
  }

  showMenu = userAction((customer: CustomerData) =>
    this.util.actions(customer.display_name, [
      { text: text('Activity log'), icon: 'history', run: () => this.pages.openActivityLog(customer) },
      { text: text('Add note'), icon: 'note', run: () => this.contact.addNote({ type: 'CUSTOMER', type_id: customer.user_id }) },
    ]),
  );
}
