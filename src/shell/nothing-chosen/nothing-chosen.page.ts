/*
 * Explains which record is missing and leads the user to a page where it can be chosen. The route
 * data names the missing thing, `CHOICES` turns it into an icon, texts and a page, and `target`
 * decides where the button goes. If the user may not open that page, the button leads home
 * instead. All of this is settled once, while the fields are initialized, so their order matters:
 * `target` needs both `navigation` and `choice`.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import type { NeededThing } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import './icons';

/**
 * The texts are passed through `t` in the template, not here. `page` lists the possible pages one
 * by one, so the compiler rejects any other page in `CHOICES`.
 */
interface Choice {
  icon: string;
  missing: string;
  /**
   * Shown only if the button leads to `page`. Next to a home button it would tell the user to open
   * something from a list that is out of reach.
   */
  hint: string;
  /** The page where the user can choose what is missing. */
  page:
    | 'AllReportsPage'
    | 'BayMasterPage'
    | 'Customer'
    | 'Finance'
    | 'InventoryNewPage'
    | 'MyGarageCustomizationPage'
    | 'RepairOrder'
    | 'CreateCustomer'
    | 'MyInsurancePage'
    | 'ViewDiscountCodesPage'
    | 'MechanicAssignmentPage'
    | 'MyVendorsPage'
    | 'StokinListPage'
    | 'StockAuditPage';
  button: string;
}

/**
 * The `Record` type requires an entry for each `NeededThing`, so a new one doesn't compile until
 * it is described here. The page isn't always a list of the thing itself: a vehicle is reached
 * through `Customer`, a technician through the job board. For `visit` the missing thing is a
 * customer, so it leads to `CreateCustomer`.
 */
const CHOICES: Record<NeededThing, Choice> = {
  audit: {
    icon: 'order',
    missing: text('No stock audit chosen'),
    hint: text('Open a stock audit from the list.'),
    page: 'StockAuditPage',
    button: text('Stock audit'),
  },
  bay: {
    icon: 'bay',
    missing: text('No bay chosen'),
    hint: text('Open a bay from the list.'),
    page: 'BayMasterPage',
    button: text('Bays'),
  },
  checklist: {
    icon: 'order',
    missing: text('No checklist chosen'),
    hint: text('Open a checklist from the list.'),
    page: 'MyGarageCustomizationPage',
    button: text('Checklists'),
  },
  code: {
    icon: 'ticket',
    missing: text('No discount code chosen'),
    hint: text('Open a code from the list.'),
    page: 'ViewDiscountCodesPage',
    button: text('Discount codes'),
  },
  customer: {
    icon: 'customer',
    missing: text('No customer chosen'),
    hint: text('Open a customer from the list.'),
    page: 'Customer',
    button: text('Customers'),
  },
  expense: {
    icon: 'wallet',
    missing: text('No expense chosen'),
    hint: text('Open an expense from the accounts.'),
    page: 'Finance',
    button: text('Accounts'),
  },
  insurer: {
    icon: 'insurer',
    missing: text('No insurer chosen'),
    hint: text('Open an insurer from the list.'),
    page: 'MyInsurancePage',
    button: text('Insurance partners'),
  },
  order: {
    icon: 'order',
    missing: text('No order chosen'),
    hint: text('Open an order from the list.'),
    page: 'RepairOrder',
    button: text('Repair orders'),
  },
  purchase: {
    icon: 'order',
    missing: text('No purchase chosen'),
    hint: text('Open a purchase from the list.'),
    page: 'StokinListPage',
    button: text('Stock in history'),
  },
  report: {
    icon: 'order',
    missing: text('No report chosen'),
    hint: text('Open a report from the list.'),
    page: 'AllReportsPage',
    button: text('Reports'),
  },
  stock: {
    icon: 'box',
    missing: text('No part chosen'),
    hint: text('Open a part from the inventory.'),
    page: 'InventoryNewPage',
    button: text('Inventory'),
  },
  technician: {
    icon: 'customer',
    missing: text('No technician chosen'),
    hint: text('Open a technician from the job board.'),
    page: 'MechanicAssignmentPage',
    button: text('Job board'),
  },
  vehicle: {
    icon: 'car',
    missing: text('No vehicle chosen'),
    hint: text('Open a vehicle from its customer.'),
    page: 'Customer',
    button: text('Customers'),
  },
  vendor: {
    icon: 'truck',
    missing: text('No vendor chosen'),
    hint: text('Open a vendor from the list.'),
    page: 'MyVendorsPage',
    button: text('Vendors'),
  },
  visit: {
    icon: 'order',
    missing: text('No customer chosen'),
    hint: text('An order starts with a customer and a vehicle.'),
    page: 'CreateCustomer',
    button: text('Choose customer'),
  },
};
/**
 * Has just the two fields that the template and `openList` read from `target`. `as const` keeps
 * the page name a literal type, as a plain `string` would be too wide for a page key.
 */
const HOME = { page: 'TabsPage', button: text('Home') } as const;

/** Shown instead of a page that was opened by its URL without the record that it needs. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonIcon],
  template: `
    <app-header [headerTitle]="garageName" />
    <ion-content>
      <div class="vm-state">
        <ion-icon [name]="choice.icon" />
        <b>{{ t(choice.missing) }}</b>
        @if (target !== HOME) {
          {{ t(choice.hint) }}
        }
        <ion-button fill="outline" (click)="openList()" [disabled]="openList.busy()">{{ t(target.button) }}</ion-button>
      </div>
    </ion-content>
  `,
})
export default class NothingChosenPage {
  private readonly navigation = inject(NavigationService);
  /**
   * Empty if no garage is stored, so that the header still gets a string.
   */
  readonly garageName = inject(StorageService).get('GARAGE_INFO')?.garage_name ?? '';
  /**
   * The route must set `thing` to a key of `CHOICES`. The cast isn't checked at run time, and with
   * an unknown value `target` would fail below when it reads `choice.page`.
   */
  readonly choice = CHOICES[inject(ActivatedRoute).snapshot.data['thing'] as NeededThing];
  /** The home page if the user may not open the list. */
  readonly target = this.navigation.canAccess(this.choice.page) ? this.choice : HOME;
  /**
   * A template sees only members of its class, so the constant is repeated here. The template
   * compares it with `target` by identity, so it must be the same object and not a copy.
   */
  readonly HOME = HOME;
  readonly t = t;

  openList = userAction(() => this.navigation.push(this.target.page));
}
