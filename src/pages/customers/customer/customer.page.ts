import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { guard } from '../../../app/core/busy';
import { isDesktop } from '../../../app/core/device';
import { NavigationService } from '../../../app/core/navigation';
import { StorageService } from '../../../app/core/session';
import { SideList } from '../../../app/core/side-list';
import { t, text } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { ListEndComponent } from '../../../app/shared/list-end.component';
import { PagedList } from '../../../app/shared/paged-list';
import { searchTrigger } from '../../../app/shared/search-trigger';
import { CustomerService } from '../../../backend/customer.service';
import type { CustomerData } from '../../../backend/customers';
import { ContactService } from '../../../domain/customers/contact.service';
import { CustomerPagesService } from '../../../domain/customers/customer-pages.service';
import '../icons';

/** Everybody who has a vehicle here. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonContent, IonIcon, IonSearchbar, ListEndComponent],
  templateUrl: './customer.page.html',
})
export default class CustomerPage {
  private readonly customers = inject(CustomerService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly pages = inject(CustomerPagesService);
  readonly contact = inject(ContactService);
  private readonly garageId = inject(StorageService).get('GARAGE_INFO')!.garage_id;
  readonly isDesktop = isDesktop();
  readonly canAdd = this.navigation.isBuilt('AddCustomerPage');
  readonly t = t;

  readonly search = signal('');
  readonly tags = signal<number[]>([]);
  private readonly allTags = new SideList(() => this.customers.getAllCustomerTag(this.garageId));

  readonly list = new PagedList<CustomerData>(async (page_number) => {
    const sought = this.search().trim();
    const { customer_list: rows, last } = sought
      ? await this.customers.searchCustomerLuceneV2(this.garageId, page_number, sought)
      : await this.customers.getGarageCustomerV2(this.garageId, { page_number, tag_ids: this.tags() });
    return { rows, last };
  });

  constructor() {
    void this.list.reload();
    searchTrigger(this.search, () => this.list.reload());
  }

  chooseTags = guard(async () => {
    const choices = (await this.allTags.get()).map(({ tag_id, tag_name }) => ({ label: tag_name, value: tag_id! }));
    const tags = await this.util.chooseSome('Select Customer Tag', choices, this.tags());
    if (!tags) return;
    this.tags.set(tags);
    this.search.set('');
    await this.list.reload();
  });

  open = guard((customer: CustomerData) => this.navigation.push('CustomerDetails', { customer }));
  add = guard(() => this.navigation.push('AddCustomerPage'));

  showMenu = guard((customer: CustomerData) =>
    this.util.actions(customer.display_name, [
      { text: text('Activity Log'), icon: 'history', run: () => this.pages.openActivityLog(customer) },
      { text: text('Add Note'), icon: 'note', run: () => this.contact.addNote({ type: 'CUSTOMER', type_id: customer.user_id }) },
    ]),
  );
}
