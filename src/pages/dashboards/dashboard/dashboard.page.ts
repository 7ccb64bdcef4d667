import { Component, computed, inject, signal } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction, succeeds } from '#core/backend/busy';
import { ChatService } from '#core/messages/chat';
import { loadAnew } from '#core/pages/load-anew';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { garageToday, localDay } from '#core/words/dates';
import { text } from '#core/words/text';
import { locale, t } from '#core/words/translation';
import type { CustomerData } from '#backend/customers';
import { GaragePropertyService } from '#backend/garage-property.service';
import { HomeService } from '#backend/home.service';
import { InspectionService } from '#backend/inspections';
import type { OrderStatus } from '#backend/words';
import { LoadAnewComponent } from '#shared/load-anew.component';
import { CustomerSearchComponent } from '#blocks/customers/customer-search.component';
import { AmountComponent } from '#blocks/money/amount.component';
import { statusColor } from '#rules/orders/status';
import { type TotalDue, TotalDueService } from '#blocks/orders/total-due.service';
import './icons';
import { TILES } from './tiles';

/** Figures that are missing are still on their way. */
interface Figures {
  counts?: { order_status: OrderStatus; count: number }[];
  appointments?: number;
  /** Only where the garage inspects. */
  inspections?: number;
  due?: TotalDue;
}

/** The garage's day at a glance, and the shortest ways to a new order and to a customer. */
@Component({
  // the search is named here itself: within a list of imports it wouldn't be loaded later
  imports: [CustomerSearchComponent, AmountComponent, IonButtons, IonContent, IonHeader, IonTitle, IonToolbar, LoadAnewComponent],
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
  readonly seesAmounts = !isOneTechnician(this.storage.get('GARAGE_USER_INFO')?.roles);

  readonly garage = signal(this.storage.get('GARAGE_INFO'));
  readonly figures = signal<Figures>({});
  private asked: Partial<Record<keyof Figures, object>> = {};

  readonly shares = computed(() => {
    const { due } = this.figures();
    return [
      { label: text('Credit'), amount: due?.credit_total_due },
      { label: text('Non credit'), amount: due?.total_due },
    ];
  });

  /** What is heavy comes once people see the page. */
  readonly stands = signal(false);

  ionViewDidEnter(): void {
    setTimeout(() => this.stands.set(true), 100);
  }

  ionViewWillEnter(): void {
    const garage = this.storage.get('GARAGE_INFO');
    if (garage?.garage_id !== this.garage()?.garage_id) {
      this.figures.set({});
      this.asked = {};
    }
    this.garage.set(garage);
    this.analytics.trackView('Dashboard');
    if (!garage) return;
    // the page is drawn first: on a slow phone four requests cost as much as half of it
    requestAnimationFrame(() => setTimeout(() => this.loadFigures(garage.garage_id)));
    if (!garage.geo_coordinates) this.storeCoordinates(garage.garage_id);
  }

  private loadFigures(garage_id: number): void {
    void this.show('counts', () => this.backend.getOrderCount(garage_id));
    void this.show('appointments', () => this.backend.getAppointmentCountByStatuses(garage_id, ['SCHEDULED']));
    void this.show('inspections', () => this.countInspections(garage_id));
    void this.show('due', () => this.dueService.getTotalDue());
  }

  /** Each figure stands as soon as it is there, unless it was asked for anew meanwhile, or the garage was changed. */
  private async show<F extends keyof Figures>(figure: F, load: () => Promise<Figures[F]>): Promise<void> {
    const requested = (this.asked[figure] = {});
    await succeeds(
      load().then((value) => {
        if (requested === this.asked[figure]) this.figures.update((figures) => ({ ...figures, [figure]: value }));
      }),
    );
  }

  private async countInspections(garageId: number): Promise<number | undefined> {
    const { inspection_enabled } = await this.properties.getGarageProperties();
    if (!inspection_enabled) return undefined;
    // the way to the inspections stands without their number too
    const answer = await this.inspections.getInspectionCountForGarage(garageId).catch(() => undefined);
    return answer?.count ?? 0;
  }

  /** The garage lies where its people open the app for the first time. */
  private storeCoordinates(garageId: number): void {
    navigator.geolocation.getCurrentPosition(async ({ coords: { latitude, longitude } }) => {
      const garage = await this.backend.updateCoordinates(`${latitude},${longitude}`, garageId);
      if (garage?.garage_id === this.storage.get('GARAGE_INFO')?.garage_id) this.storage.set('GARAGE_INFO', garage!);
    });
  }

  /** By the garage's clock, read again with every visit. */
  readonly today = computed(() => {
    if (!this.stands()) return '\u00a0';
    const today = garageToday(this.garage()?.time_zone);
    return `${new Date(today).toLocaleDateString(locale(), { weekday: 'short', timeZone: 'UTC' })} ${localDay(today)}`;
  });

  countOf(status: OrderStatus): number | undefined {
    const { counts } = this.figures();
    return counts && (counts.find(({ order_status }) => order_status === status)?.count ?? 0);
  }

  /** The button turns for a while, so that one sees that the sum was read again. */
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

  readonly reload = loadAnew();
}

type Shortcut = 'AppointmentsPage' | 'ManagementDashboardPage' | 'CreateCustomer' | 'InventoryCounterSalePage' | 'InspectionsPage';

/** Somebody with a single role, which is one of the workshop's. */
const isOneTechnician = (roles = '') => !roles.includes(',') && roles.includes('TECHNICIAN');
