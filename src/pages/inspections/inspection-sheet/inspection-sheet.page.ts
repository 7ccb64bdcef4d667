import { afterNextRender, Component, computed, DestroyRef, ElementRef, inject, Injector, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { Leaving } from '#core/pages/leaving';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { isDesktop, openLink } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { NavigationService } from '#core/pages/navigation';
import { toSearchable, text } from '#core/words/text';
import { t } from '#core/words/translation';
import { type SheetAction as MenuEntry, UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { SearchBarComponent } from '#shared/search-bar.component';
import { InspectionService } from '#backend/inspections';
import { InspectionMessageService } from '#blocks/inspections/inspection-message.service';
import { drawOnPicture, inspectionNote } from '../dialogs';
import { CheckpointRowComponent } from './checkpoint-row.component';
import { ConversionService } from './conversion/conversion.service';
import './icons';
import { DecisionsService } from './items/decisions.service';
import { itemsOf } from './items/items';
import { SheetTotalComponent } from './items/sheet-total.component';
import { LinkedItemsComponent } from './linked-items.component';
import { bookedItems, orderedItems } from './linked-items';
import type { Checkpoint, Section } from './sheet';
import { awaitsDecisions, mayEdit, sheetActions } from './sheet-rules';
import { SheetState } from './sheet-state';
import { SheetStore } from './sheet-store';
import { UnfinishedInputComponent } from '#shared/unfinished-input.component';

/** As many rows as fill a phone's screen. */
const FIRST_ROWS = 6;
/** The other rows are rendered in steps of this size, so that the page can respond to taps in between. */
const ROWS_PER_STEP = 12;

const NOTIFY = text('Yes & notify for approval');

/** A vehicle is inspected with a checklist. What needs work is proposed to the customer, and approved items go into a repair order. */
@Component({
  imports: [
    UnfinishedInputComponent,
    CheckpointRowComponent,
    HeaderComponent,
    LinkedItemsComponent,
    SearchBarComponent,
    SheetTotalComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
  ],
  providers: [SheetState, SheetStore, DecisionsService, ConversionService],
  templateUrl: './inspection-sheet.page.html',
  styleUrl: './inspection-sheet.page.css',
})
export default class InspectionSheetPage {
  private readonly store = inject(SheetStore);
  private readonly inspections = inject(InspectionService);
  private readonly message = inject(InspectionMessageService);
  private readonly navigation = inject(NavigationService);
  private readonly leaving = inject(Leaving);
  private readonly util = inject(UtilService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly decisions = inject(DecisionsService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly state = inject(SheetState);
  readonly t = t;
  readonly mayEdit = mayEdit;
  readonly openLink = openLink;
  readonly isDesktop = isDesktop();

  readonly title = computed(() => {
    const { inspectionSheet } = this.state.params;
    const isNew = inspectionSheet && this.state.step() !== 'edited';
    return isNew ? `${inspectionSheet.check_list_type} (${t('Inspection sheet')})` : `${t('Inspection sheet')} (${t('Edit')})`;
  });
  readonly pdf = computed(() => this.state.inspection()?.inspection_pdf);
  readonly appointmentItems = computed(() => bookedItems(this.state.appointment()));
  readonly orderItems = computed(() => orderedItems(this.state.order()));

  constructor() {
    askBeforeLeaving(async () => {
      // waits until all decisions are stored; if one fails, the page stays open, because that item is undecided again
      if (!(await this.loader.during(this.decisions.waitForAll()))) return false;
      if (!this.state.isUnsent()) return true;
      const loss = 'Your changes will be lost.';
      const mayLeave = await this.util.confirm('Are you sure you want to continue?', loss, 'Yes', 'No', true);
      if (mayLeave) this.state.end();
      return mayLeave;
    });
    afterNextRender(() => setTimeout(() => this.renderRest()));
    const askBrowser = (event: Event) => this.state.isUnsent() && event.preventDefault();
    addEventListener('beforeunload', askBrowser);
    inject(DestroyRef).onDestroy(() => removeEventListener('beforeunload', askBrowser));
  }

  ionViewWillEnter(): void {
    if (!this.state.inspection()) return;
    void this.refresh().then(userAction(() => this.store.readOrder()));
    void userAction(() => this.store.readAppointment())();
  }
  readonly refresh = userAction(() => this.store.refresh());

  // Sections and search
  readonly query = signal('');
  readonly hidden = signal<ReadonlySet<number>>(new Set());
  readonly isCollapsed = signal(false);

  readonly renderedRows = signal(FIRST_ROWS);
  /** For each section, the number of checkpoints in all sections before it. */
  readonly rowsBefore = computed(() => {
    let count = 0;
    return this.state.sections().map(({ checkpoints }) => (count += checkpoints.length) - checkpoints.length);
  });
  private renderRest(): void {
    const rows = this.state.sections().reduce((sum, { checkpoints }) => sum + checkpoints.length, 0);
    if (this.renderedRows() >= rows) return void this.dialogs.prepare(inspectionNote, drawOnPicture);
    this.renderedRows.update((renderedRows) => renderedRows + ROWS_PER_STEP);
    setTimeout(() => this.renderRest());
  }

  matchesSearch(item: Section | Checkpoint): boolean {
    if ('checkpoints' in item) return item.checkpoints.some((checkpoint) => this.matchesSearch(checkpoint));
    return toSearchable(item.task_desc).includes(toSearchable(this.query()));
  }
  displayAll(isDisplayed: boolean): void {
    this.isCollapsed.set(!isDisplayed);
    this.hidden.set(new Set(isDisplayed ? [] : this.state.sections().map(({ id }) => id)));
  }
  toggle(id: number): void {
    this.hidden.update((hidden) => new Set(hidden.has(id) ? [...hidden].filter((value) => value !== id) : [...hidden, id]));
  }

  // Buttons in the footer
  readonly save = userAction(async (requested: 'DRAFT' | 'CREATED', notify: boolean) => {
    if (requested === 'CREATED') return this.store.finish(notify);
    await this.store.save(requested, notify);
    await this.leave();
  });
  private readonly saveDraft = userAction(() => this.save('DRAFT', false));
  private readonly finish = userAction(async () => {
    if (this.store.reportItemError()) return this.showError();
    // a user who only views the inspection of an order isn't offered to notify the customer
    const isSilent = this.state.params.order_created && this.state.step() !== 'edited';
    const choices = isSilent ? [text('Yes')] : [text('Yes'), NOTIFY];
    const choice = await this.util.decide('Are you sure you want to finish the inspection?', choices, 'No', 'Finish inspection');
    if (choice) await this.save('CREATED', choice === NOTIFY);
  });
  private showError(): void {
    this.query.set('');
    this.displayAll(true);
    const show = () => this.host.querySelector('app-proposed-item .vm-error')?.scrollIntoView({ block: 'center' });
    afterNextRender({ read: show }, { injector: this.injector });
  }
  private readonly convert = inject(ConversionService).convert;
  private readonly skip = userAction(async () => {
    if (await (this.leaving.question?.() ?? true)) await this.leave();
  });
  private readonly buttons = {
    saveDraft: { text: text('Save draft'), fill: 'outline', run: this.saveDraft },
    finish: { text: text('Finish inspection'), fill: 'solid', run: this.finish },
    convert: { text: text('Convert to repair order'), fill: 'solid', run: this.convert },
    addToOrder: { text: text('Add to repair order'), fill: 'outline', run: this.convert },
    skip: { text: text('Skip for now'), fill: 'clear', run: this.skip },
  } as const;
  readonly actions = computed(() => sheetActions(this.state.situation()).map((name) => ({ name, ...this.buttons[name] })));

  readonly isUndecided = computed(() => awaitsDecisions(this.state.situation()) && itemsOf(this.state.sections()).length > 0);

  readonly edit = userAction(async () => {
    await this.loader.during(this.decisions.waitForAll());
    this.state.step.set('edited');
  });

  private async leave(): Promise<void> {
    this.state.end();
    await this.navigation.setRoot('Dashboard');
  }

  // Menu
  readonly menu = computed((): MenuEntry[] => {
    if (this.state.inspection()?.status !== 'CREATED' && this.state.step() !== 'finished') return [];
    const send = { text: text('Send inspection link to customer'), icon: 'send', run: this.sendLink };
    if (this.state.inspection()?.status !== 'CREATED') return [send];
    return [{ text: text('Cancel inspection'), icon: 'trash', destructive: true, run: this.cancel }, send];
  });
  readonly showMenu = userAction(() => this.util.showActions('', this.menu()));

  private readonly cancel = userAction(async () => {
    if (!(await this.util.confirm('', 'Are you sure you want to cancel the inspection?', 'Yes', 'No', true))) return;
    await this.store.cancel();
    void this.util.presentToast('Inspection has been cancelled successfully.', 'done');
    await this.leave();
  });
  private readonly sendLink = userAction(async () => {
    await this.inspections.sendInspectionLinkToCustomer(this.state.inspection()!.inspection_id);
    await this.util.presentToast('Inspection link has been sent to the customer successfully.', 'done');
  });
  readonly share = userAction(() => this.message.send(this.state.inspection()!, this.state.customer()));
}
