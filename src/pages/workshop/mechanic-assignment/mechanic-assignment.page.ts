import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction, succeeds } from '#core/backend/busy';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import {
  hasOnlyWorkshopRoles,
  GARAGE_OWNER,
  GROUP_TECHNICIAN,
  hasAnyRole,
  JOB_CONTROLLER,
  MASTER_TECHNICIAN,
  mayOpen,
} from '#core/session/roles';
import { limitTo3Seconds } from '#core/session/timeout';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { PagedList, singlePageList } from '#shared/paged-list';
import { GarageService } from '#backend/garage.service';
import { MechanicAssignmentService, type TechnicianAssignment } from '#backend/technicians';
import { AccountService } from '#blocks/account/account.service';
import { activeTechnician } from '#rules/labour/active-technician';
import { type AssignmentState, assignmentState, isTechnician, remainingEdits, type WorkEdits } from '#rules/labour/work';
import { WorkPlanService } from '../work-lines/work-plan.service';
import './icons';
import { type TechnicianWithActivity, TechnicianCardsComponent } from './technician-cards.component';
import { WorkCardComponent } from './work-card.component';

/** How often the board is refreshed, since it may be shown on a wall screen. */
const REFRESH_INTERVAL_MS = 60_000;

/** The job board. Shows which technician works on which order, and lets the workshop's managers plan it. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    TechnicianCardsComponent,
    WorkCardComponent,
    IonButton,
    IonCard,
    IonContent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
    IonSelect,
    IonSelectOption,
  ],
  host: { '(document:visibilitychange)': 'renew()' },
  templateUrl: './mechanic-assignment.page.html',
})
export default class MechanicAssignmentPage {
  readonly page = pageRef<PageParams['MechanicAssignmentPage'] & { typed?: Record<number, WorkEdits> }>();
  private readonly account = inject(AccountService);
  private readonly backend = inject(MechanicAssignmentService);
  private readonly garages = inject(GarageService);
  private readonly navigation = inject(NavigationService);
  private readonly plan = inject(WorkPlanService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly garageId = this.storage.garage.garage_id;
  private readonly user = this.storage.get('GARAGE_USER_INFO');
  readonly t = t;

  readonly mayAssign = mayOpen(this.user, [GARAGE_OWNER, JOB_CONTROLLER]);
  private readonly seesAll = mayOpen(this.user, [GARAGE_OWNER, JOB_CONTROLLER, MASTER_TECHNICIAN, GROUP_TECHNICIAN]);
  /** Several technicians share this device. Each has a passcode. */
  private readonly isGroupTechnicianRoleActive = hasAnyRole(this.user, [GROUP_TECHNICIAN]);
  readonly mechFunctionality = signal<'scheduling' | 'logs'>(this.mayAssign ? 'scheduling' : 'logs');
  /** Users who only do technical work have no menu, so they sign out on this page. */
  readonly hasNoMenu = hasOnlyWorkshopRoles(this.user);

  private readonly latestPage = signal<readonly number[]>([]);
  readonly orders = new PagedList<TechnicianAssignment>(
    async (page_number) => {
      const [{ technician_assignments: rows, last }] = await Promise.all([
        this.backend.getMechanicOrder(this.garageId, { page_number }),
        // names that arrive after the cards would move the cards
        limitTo3Seconds(succeeds(this.technicianRequest)),
      ]);
      this.latestPage.set(rows.map(({ order_id }) => order_id));
      return { rows, last };
    },
    { id: 'order_id' },
  );
  readonly choices: { value: AssignmentState | 'all'; label: string }[] = [
    { value: 'unassigned', label: text('Unassigned') },
    { value: 'assigned', label: text('Assigned') },
    { value: 'partiallyAssigned', label: text('Partially assigned') },
    { value: 'all', label: text('All') },
  ];
  readonly assignmentType = signal<AssignmentState | 'all'>('all');
  /** The orders on the board. A filter by assignment applies only to the orders that were loaded last. */
  readonly shownOrders = computed(() => {
    const type = this.assignmentType();
    if (type === 'all') return this.orders.rows();
    return this.orders.rows().filter((order) => this.latestPage().includes(order.order_id) && assignmentState(order) === type);
  });

  /** Kept apart from the technicians, because those are passed to other pages and so get into the browser's history. */
  private readonly passCodes = new Map<number, string>();
  private technicianRequest: Promise<TechnicianWithActivity[]> = Promise.resolve([]);
  readonly staff = singlePageList(() => (this.technicianRequest = this.getTechnicians()));
  readonly technicians = computed(() => new Map(this.staff.rows().map((user) => [user.user_id, user])));
  readonly activeStaff = computed(() => this.staff.rows().filter(({ is_active }) => is_active));

  /** Unsaved changes by order id. */
  readonly changes = signal(this.page.params.typed ?? {});
  private readonly typed = computed(() => (Object.keys(this.changes()).length ? this.changes() : undefined));
  private renewal?: ReturnType<typeof setInterval>;

  constructor() {
    keepTyped(this.page, this.typed);
    askWhileUnsaved(() => this.typed());
  }

  ionViewWillEnter(): void {
    activeTechnician.leave();
    void this.load();
    this.renewal = setInterval(() => this.renew(), REFRESH_INTERVAL_MS);
  }
  ionViewWillLeave(): void {
    clearInterval(this.renewal);
    this.renewal = undefined;
  }
  renew(): void {
    if (this.renewal && !document.hidden) void this.load();
  }

  /** Loads the board again. Its content stays visible until the responses arrive. */
  async load(): Promise<void> {
    await Promise.all([this.loadTechnicians(), this.mayAssign && this.loadOrders()]);
  }

  private async loadOrders(): Promise<void> {
    if (this.orders.rows().length) return void (await this.orders.refresh());
    await this.orders.reload();
    // after the page was reloaded, loads more orders until all orders with unsaved changes are shown
    const isMissing = (id: string) => !this.orders.rows().some(({ order_id }) => order_id === Number(id));
    while (this.orders.hasMore() && !this.orders.failed() && Object.keys(this.changes()).some(isMissing)) await this.orders.more();
  }

  async loadTechnicians(): Promise<void> {
    if (this.staff.rows().length) await this.staff.refresh();
    else await this.staff.reload();
    if (this.staff.empty()) await this.offerTechnician();
  }

  private async getTechnicians(): Promise<TechnicianWithActivity[]> {
    const users = await this.garages.getAllGarageUsers();
    const technicians = users.filter((user) => (this.seesAll ? isTechnician(user) : user.user_id === this.user?.user_id));
    const summaries = await this.backend.getActivityLogSummary(
      this.garageId,
      technicians.map(({ user_id }) => user_id),
    );
    return technicians.map(({ pass_code, ...user }) => {
      if (this.isGroupTechnicianRoleActive) this.passCodes.set(user.user_id, pass_code ?? '');
      return { ...user, activity: summaries.find(({ user_id }) => user_id === user.user_id) };
    });
  }

  private readonly offerTechnician = userAction(async () => {
    const message = 'You have no technicians yet. Please add one first.';
    if (await this.util.confirm('Create technician', message, 'Create technician', 'Back to menu'))
      await this.navigation.push('GarageUsersPage');
    else this.navigation.pop();
  });

  workSchedulingRefresh(): void {
    this.assignmentType.set('all');
    void this.load();
  }

  setChanges(order_id: number, edits: WorkEdits): void {
    this.changes.update(({ [order_id]: _previous, ...others }) => (Object.keys(edits).length ? { ...others, [order_id]: edits } : others));
  }

  postMechanicAssignment = userAction(async (order: TechnicianAssignment) => {
    const { order_id } = order;
    const edits = this.changes()[order_id];
    if (!edits) return;
    const stored = await this.plan.save(order, edits, (unsaved) => this.setChanges(order_id, unsaved));
    await this.orders.refresh();
    this.setChanges(order_id, remainingEdits(this.changes()[order_id] ?? {}, stored));
  });

  mechWorkDetails = userAction(async ({ activity: _activity, ...technician }: TechnicianWithActivity) => {
    if (this.isGroupTechnicianRoleActive && !(await this.askPasscode(technician.user_id))) return;
    await this.navigation.push('MechanicWorkDetailsPage', { technician });
  });

  /** Asks for the technician's passcode. Returns whether it is correct. */
  private async askPasscode(technician: number): Promise<boolean> {
    const field = { type: 'password', placeholder: text('Passcode'), attributes: { autocomplete: 'off' } } as const;
    const typed = await this.util.enter('Enter passcode', field, 'Verify', 'Please enter the passcode to open the technician page');
    if (typed === undefined) return false;
    const isCorrect = !!typed.trim() && typed.trim() === this.passCodes.get(technician)?.trim();
    if (isCorrect) activeTechnician.enter(technician);
    else await this.util.presentToast('This passcode is wrong. If you have none yet, ask your garage owner.');
    return isCorrect;
  }

  readonly mayCreateOrder = this.navigation.canAccess('CreateCustomer');
  createOrder = userAction(() => this.navigation.push('CreateCustomer'));

  showOptions = userAction(() =>
    this.util.showActions('', [
      { text: 'Change language', icon: 'language', run: () => this.account.changeLanguage() },
      { text: 'Log out', icon: 'leave', run: () => this.account.signOut() },
    ]),
  );
}
