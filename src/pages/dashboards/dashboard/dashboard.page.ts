import { Component, computed, inject, signal } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction, succeeds } from '#core/backend/busy';
import { ChatService } from '#core/messages/chat';
import { reloadAction } from '#core/pages/reload-action';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { garageToday, localDay } from '#core/words/dates';
import { text } from '#core/words/text';
import { locale, t } from '#core/words/translation';
import type { CustomerData } from '#backend/customers';
import { GaragePropertyService } from '#backend/garage-property.service';
import { HomeService } from '#backend/home.service';
import { InspectionService } from '#backend/inspections';
import type { OrderStatus } from '#backend/value-types';
import { ReloadButtonComponent } from '#shared/reload-button.component';
import { CustomerSearchComponent } from '#blocks/customers/customer-search.component';
import { AmountComponent } from '#blocks/money/amount.component';
import { statusColor } from '#rules/orders/status';
import { type TotalDue, TotalDueService } from '#blocks/orders/total-due.service';
import './icons';
import { TILES } from './tiles';

/** Missing figures are still loading. */
interface Figures {
  counts?: { order_status: OrderStatus; count: number }[];
  appointments?: number;
  /** Missing if the garage doesn't use inspections. */
  inspections?: number;
  due?: TotalDue;
}

/** The start page, with today's figures and shortcuts to a new order and to customers. */
@Component({
  // this component must be listed here directly, because Angular doesn't defer the loading of components in a shared list
  imports: [CustomerSearchComponent, AmountComponent, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar, ReloadButtonComponent],
  templateUrl: './dashboard.page.html',
  styles: `
    /* the branches of one garage differ at the end of their names */
    .branch {
      display: -webkit-box;
      font-size: var(--vm-15);
      line-height: 1.15;
      white-space: normal;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
})
export default class DashboardPage {
  private readonly backend = inject(HomeService);
  private readonly inspections = inject(InspectionService);
  private readonly properties = inject(GaragePropertyService);
  private readonly dueService = inject(TotalDueService);
  private readonly storage = inject(StorageService);
  private readonly analytics = inject(AnalyticsService);
  private readonly navigation = inject(NavigationService);
  readonly chat = inject(ChatService);
  readonly t = t;

  readonly tiles = TILES;
  readonly statusColor = statusColor;
  readonly hasManagementDashboard = this.navigation.canAccess('ManagementDashboardPage');
  readonly seesAmounts = !isOnlyTechnician(this.storage.get('GARAGE_USER_INFO')?.roles);

  readonly garage = signal(this.storage.get('GARAGE_INFO'));
  readonly figures = signal<Figures>({});
  private latestRequests: Partial<Record<keyof Figures, object>> = {};

  readonly shares = computed(() => {
    const { due } = this.figures();
    return [
      { label: text('Credit'), amount: due?.credit_total_due },
      { label: text('Non credit'), amount: due?.total_due },
    ];
  });

  /** Set shortly after the page is shown. Slow content is loaded only then. */
  readonly isShown = signal(false);

  ionViewDidEnter(): void {
    setTimeout(() => this.isShown.set(true), 100);
  }

  ionViewWillEnter(): void {
    const garage = this.storage.get('GARAGE_INFO');
    if (garage?.garage_id !== this.garage()?.garage_id) {
      this.figures.set({});
      this.latestRequests = {};
    }
    this.garage.set(garage);
    this.analytics.trackView('Dashboard');
    if (!garage) return;
    // the page is drawn first, since on a slow phone the four requests would delay it by half
    requestAnimationFrame(() => setTimeout(() => this.loadFigures(garage.garage_id)));
    if (!garage.geo_coordinates) this.storeCoordinates(garage.garage_id);
  }

  private loadFigures(garage_id: number): void {
    void this.show('counts', () => this.backend.getOrderCount(garage_id));
    void this.show('appointments', () => this.backend.getAppointmentCountByStatuses(garage_id, ['SCHEDULED']));
    void this.show('inspections', () => this.countInspections(garage_id));
    void this.show('due', () => this.dueService.getTotalDue());
  }

  /** Shows a figure as soon as it is loaded, unless it was requested again or the user has changed the garage meanwhile. */
  private async show<F extends keyof Figures>(figure: F, load: () => Promise<Figures[F]>): Promise<void> {
    const requested = (this.latestRequests[figure] = {});
    await succeeds(
      load().then((value) => {
        if (requested === this.latestRequests[figure]) this.figures.update((figures) => ({ ...figures, [figure]: value }));
      }),
    );
  }

  private async countInspections(garageId: number): Promise<number | undefined> {
    const { inspection_enabled } = await this.properties.getGarageProperties();
    if (!inspection_enabled) return undefined;
    // the link to the inspections is shown even if their number can't be loaded
    const response = await this.inspections.getInspectionCountForGarage(garageId).catch(() => undefined);
    return response?.count ?? 0;
  }

  /** Stores where the app is opened for the first time as the position of the garage. */
  private storeCoordinates(garageId: number): void {
    navigator.geolocation.getCurrentPosition(async ({ coords: { latitude, longitude } }) => {
      const garage = await this.backend.updateCoordinates(`${latitude},${longitude}`, garageId);
      if (garage?.garage_id === this.storage.get('GARAGE_INFO')?.garage_id) this.storage.set('GARAGE_INFO', garage!);
    });
  }

  /** In the garage's time zone. Updated each time the page is shown. */
  readonly today = computed(() => {
    if (!this.isShown()) return '\u00a0';
    const today = garageToday(this.garage()?.time_zone);
    return `${new Date(today).toLocaleDateString(locale(), { weekday: 'short', timeZone: 'UTC' })} ${localDay(today)}`;
  });

  countOf(status: OrderStatus): number | undefined {
    const { counts } = this.figures();
    return counts && (counts.find(({ order_status }) => order_status === status)?.count ?? 0);
  }

  /** The button rotates for at least a second, so that the user sees that the sum was loaded again. */
  refreshDue = userAction(async () => {
    await Promise.all([this.show('due', () => this.dueService.getTotalDue(true)), new Promise((resolve) => setTimeout(resolve, 1000))]);
  });

  readonly findCustomers = async (text: string) => {
    const { customer_list } = await this.backend.universalSearchForCustomer(this.garage()!.garage_id, text);
    return customer_list;
  };

  showCustomer = userAction((customer: CustomerData) => this.navigation.push('CustomerDetails', { customer }));
  showOrders = userAction((...status: OrderStatus[]) => this.navigation.push('RepairOrder', { status }));
  open = userAction((page: Shortcut) => this.navigation.push(page));

  readonly reload = reloadAction();
}

type Shortcut = 'AppointmentsPage' | 'ManagementDashboardPage' | 'CreateCustomer' | 'InventoryCounterSalePage' | 'InspectionsPage';

/** Whether the user has a single role, which is one of the technicians' roles. */
const isOnlyTechnician = (roles = '') => !roles.includes(',') && roles.includes('TECHNICIAN');
