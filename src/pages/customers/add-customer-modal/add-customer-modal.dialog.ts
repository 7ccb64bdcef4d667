import { Component } from '@angular/core';
import { pageRef } from '../../../app/core/navigation';
import type { CustomerData } from '../../../backend/customers';
import { QuickCustomerComponent } from './quick-customer.component';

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
