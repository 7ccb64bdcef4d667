import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { EDIT_ORDER, GARAGE_OWNER, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { PagedList } from '#shared/paged-list';
import { type Inspection, InspectionService } from '#backend/inspections';
import { reason } from '../dialogs';
import '../icons';
import { InspectionCardComponent } from '../inspection-card.component';

type TabStatus = 'DRAFT' | 'CREATED' | 'APPROVED';

/** Lists the inspections that are drafts, that wait for the customer's approval, and that are approved. */
@Component({
  imports: [FormsModule, InspectionCardComponent, IonButton, IonIcon, IonSegment, IonSegmentButton, ListPageComponent],
  template: `
    <app-list-page
      [heading]="t('Inspections')"
      [list]="tab().list"
      emptyIcon="checklist"
      [emptyText]="tab().empty"
      [moreText]="t('Load more')"
    >
      <ion-button bar [attr.aria-label]="t('Options')" (click)="showMenu()"><ion-icon slot="icon-only" name="options" /></ion-button>
      <ion-segment [(ngModel)]="shownStatus">
        @for (item of tabs; track item.status) {
          <ion-segment-button [value]="item.status">{{ t(item.label) }}</ion-segment-button>
        }
      </ion-segment>
      <div class="vm-cards">
        @for (inspection of tab().list.rows(); track inspection.inspection_id) {
          <app-inspection-card [inspection]="inspection" (click)="open(inspection)">
            <div class="vm-bar">
              <ion-button size="small" fill="outline">{{ t('View inspection') }}</ion-button>
              @if (mayCancel && inspection.status !== 'APPROVED') {
                <ion-button
                  fill="clear"
                  [attr.aria-label]="t('Cancel inspection')"
                  [disabled]="cancel.busy()"
                  (click)="$event.stopPropagation(); cancel(inspection)"
                >
                  <ion-icon slot="icon-only" name="trash" />
                </ion-button>
              }
            </div>
          </app-inspection-card>
        }
      </div>
      @if (shownStatus() === 'DRAFT' && mayCreateOrder) {
        <ion-button empty fill="outline" (click)="createOrder()">{{ t('Create order') }}</ion-button>
      }
    </app-list-page>
  `,
})
export default class InspectionsPage {
  private readonly backend = inject(InspectionService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  readonly t = t;

  readonly tabs = [
    { status: 'DRAFT', label: text('Draft'), empty: t('No draft inspections found'), list: this.listOf('DRAFT') },
    {
      status: 'CREATED',
      label: text('Waiting for approval'),
      empty: t('No inspections are waiting for approval'),
      list: this.listOf('CREATED'),
    },
    { status: 'APPROVED', label: text('Approved'), empty: t('No approved inspections found'), list: this.listOf('APPROVED') },
  ] as const;
  readonly shownStatus = signal<TabStatus>('DRAFT');
  readonly tab = computed(() => this.tabs.find(({ status }) => status === this.shownStatus())!);
  readonly mayCancel = mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, EDIT_ORDER]);

  private listOf(status: TabStatus) {
    const load = async (page: number) => {
      const { garage_id } = this.storage.garage;
      const { inspection_list, last } = await this.backend.getInspections(garage_id, { page, statuses: [status] });
      return { rows: inspection_list, last };
    };
    return new PagedList(load, { id: 'inspection_id' });
  }

  /** The user may have edited an inspection, or a customer may have approved one. */
  ionViewWillEnter(): void {
    for (const { list } of this.tabs) void list.reload({ keepRows: true });
  }

  /** A vehicle is inspected while its order is created, so the button opens that page. */
  readonly mayCreateOrder = this.navigation.canAccess('CreateCustomer');
  createOrder = userAction(() => this.navigation.push('CreateCustomer'));

  open = userAction((inspection: Inspection) =>
    this.navigation.push('InspectionSheetPage', {
      inspection,
      mode: 'EDIT',
      screenMode: inspection.order_id ? 'EDIT' : 'CREATE',
      screenStatus: inspection.status,
    }),
  );

  /** The reason of a cancellation that failed, so that the user doesn't have to enter it again. */
  private cancelReason?: string;

  cancel = userAction(async ({ inspection_id }: Inspection) => {
    if (!(await this.util.confirm('', 'Are you sure you want to cancel the inspection?', 'Yes', 'No', true))) return;
    const answer = await this.dialogs.open(reason, { type: 'InspectionReject', previousReason: this.cancelReason });
    if (!answer) return;
    this.cancelReason = answer.reason;
    await this.backend.cancelInspection(inspection_id, answer.reason);
    this.cancelReason = undefined;
    for (const { list, status } of this.tabs) if (status !== 'APPROVED') void list.reload({ keepRows: true });
    await this.util.presentToast('Successfully cancelled', 'done');
  });

  showMenu = userAction(() =>
    this.util.showActions('', [
      {
        text: text('Cancelled inspection'),
        icon: 'x-circle',
        destructive: true,
        run: () => this.navigation.push('CancelledInspectionPage'),
      },
    ]),
  );
}
