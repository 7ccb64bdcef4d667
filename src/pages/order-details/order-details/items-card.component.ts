import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { PartBreakupItem, ServiceBreakupItem } from '#backend/orders';
import type { OrderStatus, PartStockStatus } from '#backend/value-types';
import { mayChangeOrder } from '#rules/orders/allowed';
import { PART_STATUSES } from '#rules/purchasing/part-approval';
import { itemDescription } from '../dialogs';
import './icons';
import { OrderProgress } from './order-progress';
import { OrderRecord } from './order-record';

const LISTS = {
  services_break_up: { heading: text('Services'), event: 'onServiceProgressStatusClick' },
  parts_break_up: { heading: text('Parts'), event: 'onPartProgressStatusClick' },
};
/** The statuses in which users can mark items as done. */
const WORKING: OrderStatus[] = ['IN_PROGRESS', 'CREATED', 'SCHEDULED', 'WORK_STARTED', 'PAYMENT_DUE', 'VEHICLE_READY'];
const STOCK_COLORS: Partial<Record<PartStockStatus, string>> = {
  ISSUED: 'var(--vm-green)',
  RESERVED: 'var(--vm-blue)',
  IN_PROCESS: 'var(--vm-blue)',
  REQUESTED: 'var(--vm-red)',
  RETURNED: 'var(--vm-red)',
};

interface Item {
  name: string;
  quantity: number;
  done: boolean;
  stock?: PartStockStatus;
  line: ServiceBreakupItem | PartBreakupItem;
}

/** The services or the parts of the order, with a checkbox for those that are done. */
@Component({
  selector: 'app-items-card',
  imports: [IonCard, IonIcon],
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>{{ t(texts().heading) }}</h2>
        @if (editing()) {
          <button class="vm-link" (click)="save()" [disabled]="save.busy()"><ion-icon name="done" />{{ t('Save progress') }}</button>
        } @else if (isWorking()) {
          <button class="vm-link" (click)="edit()" [disabled]="!mayChange"><ion-icon name="inspection" />{{ t('Progress') }}</button>
        }
      </div>
      @for (item of items(); track $index) {
        <div class="vm-task">
          <button (click)="openDescription(item.line)">
            <bdi>{{ item.name }}</bdi>
            @if (item.quantity) {
              <small>&nbsp;({{ item.quantity }})</small>
            }
          </button>
          @if (item.stock && issuesParts) {
            <span class="vm-status" [style.--c]="STOCK_COLORS[item.stock]">{{ t(PART_STATUSES[item.stock].label) }}</span>
          }
          @if (isWorking()) {
            <input
              class="vm-check"
              type="checkbox"
              [attr.aria-label]="item.name"
              [checked]="item.done"
              [disabled]="!editing()"
              (change)="setDone($index, !item.done)"
            />
          }
        </div>
      }
    </ion-card>
  `,
})
export class ItemsCardComponent {
  private readonly record = inject(OrderRecord);
  private readonly progress = inject(OrderProgress);
  private readonly dialogs = inject(DialogService);
  private readonly analytics = inject(AnalyticsService);
  private readonly storage = inject(StorageService);
  readonly mayChange = mayChangeOrder(this.storage.get('GARAGE_USER_INFO'));
  readonly issuesParts = this.storage.get('GARAGE_INFO')?.part_issuance_enabled;
  readonly STOCK_COLORS = STOCK_COLORS;
  readonly PART_STATUSES = PART_STATUSES;
  readonly t = t;

  readonly list = input.required<keyof typeof LISTS>();
  readonly texts = computed(() => LISTS[this.list()]);
  readonly isWorking = computed(() => WORKING.includes(this.record.order()!.order_status));
  readonly editing = signal(false);

  private readonly lines = computed(() => this.record.order()![this.list()]);
  private readonly ids = computed(() =>
    this.lines()
      .map((line) => ('part_id' in line ? line.part_id : line.service_id))
      .join(),
  );
  /** Changed checkboxes that aren't stored yet, by the index of their line. Reset when the order gets other lines. */
  private readonly changes = linkedSignal<string, ReadonlyMap<number, boolean>>({ source: this.ids, computation: () => new Map() });

  readonly isUnsaved = computed(() => [...this.changes()].some(([index, done]) => done !== !!this.lines()[index]?.done));

  readonly items = computed(() =>
    this.lines().map((line, index): Item => {
      const done = this.changes().get(index) ?? !!line.done;
      if ('part_id' in line) return { line, name: line.part_name, quantity: line.quantity, done, stock: line.part_stock_status };
      return { line, name: line.service_name, quantity: line.quantity, done };
    }),
  );

  edit(): void {
    this.analytics.trackEvent('Click', this.texts().event);
    this.editing.set(true);
  }

  setDone(index: number, done: boolean): void {
    this.changes.update((changes) => new Map([...changes, [index, done]]));
  }

  save = userAction(async () => {
    this.analytics.trackEvent('Click', this.texts().event);
    if (!(await this.progress.save(this.list(), this.changes()))) return;
    this.changes.set(new Map());
    this.editing.set(false);
  });

  openDescription = userAction(({ description, ...line }: ServiceBreakupItem | PartBreakupItem) =>
    this.dialogs.open(itemDescription, { description, ...('part_id' in line ? { partId: line.part_id } : { serviceId: line.service_id }) }),
  );
}
