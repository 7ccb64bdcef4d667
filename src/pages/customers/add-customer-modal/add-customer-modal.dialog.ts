import { Component } from '@angular/core';
import { pageRef } from '#core/pages/navigation';
import type { CustomerData } from '#backend/customers';
import { QuickCustomerComponent } from '#blocks/customers/add-customer-modal/quick-customer.component';

@Component({
  imports: [QuickCustomerComponent],
  template: `
    <app-quick-customer
      [name]="page.params.name ?? ''"
      [number]="page.params.number ?? ''"
      (added)="page.close($event)"
      (cancelled)="page.close()"
    />
  `,
})
export default class AddCustomerModalDialog {
  readonly page = pageRef<{ name?: string; number?: string }, CustomerData>();
}
