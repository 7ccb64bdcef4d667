import { Component, computed, inject, viewChildren } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { showImage } from '#shared/dialogs';
import { HeaderComponent } from '#shared/header.component';
import { uploadTime } from '#shared/show-image/upload-time';
import type { OrderStatus } from '#backend/value-types';
import { ContractCardComponent } from '#blocks/contracts/contract-card.component';
import { nextStep } from '#rules/orders/allowed';
import { storedRequests } from '#rules/orders/requests';
import { OPEN, statusLabel } from '#rules/orders/status';
import { AmountsCardComponent } from './amounts-card.component';
import './icons';
import { ItemsCardComponent } from './items-card.component';
import { OrderMenu } from './order-menu';
import { OrderPapers } from './order-papers';
import { OrderProgress } from './order-progress';
import { OrderRecord } from './order-record';
import { OrderSteps } from './order-steps';
import { PapersCardComponent } from './papers-card.component';
import { SummaryCardComponent } from './summary-card.component';

const WORK_STATES: { label: string; status: OrderStatus }[] = [
  { label: statusLabel('CREATED'), status: 'CREATED' },
  { label: statusLabel('IN_PROGRESS'), status: 'IN_PROGRESS' },
  { label: statusLabel('VEHICLE_READY'), status: 'VEHICLE_READY' },
];

/** An order, with everything that users can do with it. */
@Component({
  imports: [
    AmountsCardComponent,
    ContractCardComponent,
    HeaderComponent,
    ItemsCardComponent,
    PapersCardComponent,
    SummaryCardComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonIcon,
  ],
  providers: [OrderRecord, OrderProgress, OrderSteps, OrderPapers, OrderMenu],
  templateUrl: './order-details.page.html',
})
export default class OrderDetailsPage {
  readonly record = inject(OrderRecord);
  readonly progress = inject(OrderProgress);
  readonly steps = inject(OrderSteps);
  readonly menu = inject(OrderMenu);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly WORK_STATES = WORK_STATES;
  readonly t = t;

  readonly order = this.record.order;
  readonly next = computed(() => nextStep(this.record.situation()));
  readonly hasInspection = computed(() => {
    const inspection = this.record.inspection();
    return !!inspection?.inspection_id && inspection.status !== 'REJECTED';
  });
  readonly pictures = computed(() => {
    const { pre_service_images: before = [], post_service_images: after = [], order_status } = this.order()!;
    const isDone = !OPEN.includes(order_status);
    return [
      { heading: text('Images before service'), links: before },
      { heading: text('Images after service'), links: isDone ? after : [] },
    ].filter(({ links }) => links.length);
  });
  readonly notes = computed(() => {
    const { comments, garage_recommendation } = this.order()!;
    return [
      { heading: text('Comments'), note: storedRequests(comments).join(', ') },
      { heading: text('Recommendation'), note: garage_recommendation },
    ].filter(({ note }) => note);
  });

  private readonly lists = viewChildren(ItemsCardComponent);

  constructor() {
    askWhileUnsaved(() => this.lists().some((list) => list.isUnsaved()));
  }

  ionViewWillEnter(): void {
    // after the page is rendered, because the ten requests would delay that on a slow phone
    if (this.order()) requestAnimationFrame(() => setTimeout(() => void this.enter()));
  }
  private async enter(): Promise<void> {
    const { estimate_invoice_link, order_status, order_type } = this.order()!;
    const invoice = this.record.invoice();
    const awaitsEstimate = !estimate_invoice_link && order_type !== 'COUNTER_SALE';
    const awaitsInvoice = order_status === 'PAYMENT_DUE' && !!invoice && !invoice.invoice_link;
    // documents are created shortly after the order or invoice was stored
    if (awaitsEstimate || awaitsInvoice) void this.util.presentToast('Please press refresh');
    await this.record.load();
  }

  refresh = userAction(async () => {
    if (!(await this.loader.during(this.record.load()))) await this.navigation.setRoot('Dashboard');
  });

  takenAt(link: string): string {
    const time = uploadTime(link);
    return time ? localTime(new Date(time).toISOString(), this.zone) : '';
  }
  showImage = userAction((image_link: string) => this.dialogs.open(showImage, { image_link }));
}
