/*
 * Takes in the customer and the vehicle for a new order, stores them and opens the next page. The
 * state and its helper services are provided by the page, so its child components work on the same
 * IntakeState. Control runs from next, which checks the intake and asks about a waiting draft,
 * through store, which registers customer and vehicle, to openNextPage. An error in a field leads
 * back to that field, and without a successful save the user stays here.
 */
import { afterNextRender, Component, ElementRef, inject, Injector, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { DraftStore } from '#core/typed/draft-store';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { EnterSendsDirective } from '#shared/enter-sends.directive';
import { HeaderComponent } from '#shared/header.component';
import { showField } from '#shared/show-field';
import type { CustomerData } from '#backend/customers';
import { toGarageProperties } from '#backend/garage-properties';
import { GaragePropertyService } from '#backend/garage-property.service';
import type { UserCar } from '#backend/vehicles';
import { CustomerFormComponent } from '#blocks/customers/customer-form.component';
import { RegistrationService } from '#blocks/registration/registration.service';
import { VehicleCardComponent } from '#blocks/vehicles/vehicle-card.component';
import { AdditionalInformationComponent } from './additional-information.component';
import { AgreementsComponent } from './agreements.component';
import { CustomerFacts } from './customer-facts';
import { firstError } from './intake-errors';
import './icons';
import { nextPageParams } from './intake';
import { IntakeSearchComponent } from './intake-search.component';
import { IntakeState } from './intake.state';
import { PickingService } from './picking.service';
import { RegistrationCardComponent } from './registration-card.component';
import { ScanningService } from './scanning.service';

/** The members of an order's draft that are needed to ask whether to continue it. */
interface WaitingOrder {
  name?: string;
  /**
   * Compared with the path of this page to find the draft that was begun from the same visit.
   */
  origins?: readonly unknown[];
}

/** The first step of every new order: the customer and the vehicle. */
@Component({
  imports: [
    AdditionalInformationComponent,
    AgreementsComponent,
    CustomerFormComponent,
    EnterSendsDirective,
    HeaderComponent,
    IntakeSearchComponent,
    RegistrationCardComponent,
    VehicleCardComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
  ],
  providers: [IntakeState, PickingService, ScanningService, CustomerFacts],
  templateUrl: './create-customer.page.html',
})
export default class CreateCustomerPage {
  private readonly registrations = inject(RegistrationService);
  private readonly properties = inject(GaragePropertyService);
  private readonly orders = new DraftStore<null, WaitingOrder>(inject(StorageService), 'ORDER_TEMP_DATA');
  /**
   * Read once, when the page is built, so it stays the same whatever the address shows later. The
   * next page receives it as begun.intake.
   */
  private readonly visit = location.pathname;
  private readonly navigation = inject(NavigationService);
  private readonly analytics = inject(AnalyticsService);
  private readonly util = inject(UtilService);
  private readonly picking = inject(PickingService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly state = inject(IntakeState);
  readonly facts = inject(CustomerFacts);
  readonly t = t;

  private readonly search = viewChild(IntakeSearchComponent);
  private readonly customerForm = viewChild(CustomerFormComponent);
  private readonly vehicleCard = viewChild(VehicleCardComponent);
  /**
   * Until the garage's properties arrive, the result for an empty list applies.
   */
  readonly switches = signal(toGarageProperties([]));

  constructor() {
    // A vehicle passed as a parameter is picked only if there is no intake yet, so that an
    // existing one isn't replaced. The open action is ready although it is declared further down,
    // because field initialisers run before the constructor's body.
    const { params, intake } = this.state;
    if (params.vehicle_data && !intake()) void this.open(params.vehicle_data, params.customer_data);
  }

  /**
   * Ionic calls this each time the page is about to show, so also on the way back from a later
   * page. That is why the properties are fetched again and an existing intake is refreshed.
   */
  ionViewWillEnter(): void {
    this.properties.getGarageProperties().then(
      (switches) => this.switches.set(switches),
      () => undefined, // then no field is mandatory
    );
    if (!this.state.intake()) void this.search()?.find();
    else void this.refresh();
  }

  private open = userAction(async (vehicle: UserCar, customer?: CustomerData) => {
    // if the customer can't be loaded, the search still shows the vehicle
    this.state.search({ text: vehicle.reg_number ?? '' });
    await this.picking.pickVehicle(vehicle, customer);
  });

  private refresh = userAction(() => this.picking.refresh());

  next = userAction(async () => {
    this.analytics.trackEvent('Click', 'proceedToRepairOrderClick');
    const { state } = this;
    const error = firstError(state.intake()!, this.switches(), state.place);
    if (error) {
      this.show(error.field);
      return this.util.presentToast(error.message);
    }
    const { offers } = this.orders;
    // The draft begun from this visit wins, otherwise the first on offer is proposed. With origins
    // ['/a'] and ['/b'], a visit of '/b' picks the second draft and a visit of '/c' the first.
    // Without any draft, the question below is skipped.
    const draft = offers.find(({ left }) => left?.origins?.includes(this.visit)) ?? offers[0];
    await this.store(draft?.name, !!draft && (await this.confirmDraft(draft.left)));
  });

  /**
   * The default stands in for a draft whose left is undefined, which then gets the heading without
   * a name.
   */
  private confirmDraft({ name }: WaitingOrder = {}): Promise<boolean> {
    const heading = name ? t('Continue draft for {{name}}', { name }) : 'Continue draft';
    return this.util.confirm(heading, 'Do you want to continue from draft?', 'Yes', 'No');
  }

  /** The page is inert while this runs, so that nothing can be changed. */
  readonly store = userAction(async (draft: string | undefined, continuesDraft: boolean) => {
    const { place, papers, intake } = this.state;
    // The confirmNew member is added only if mayShare accepts the plate, and then it agrees
    // without asking the user. Otherwise false is spread, which adds nothing.
    const isSaved = await this.registrations.store({
      place,
      papers,
      // A function, so that each call gives the intake as it is by then and not as it was at the
      // start.
      registration: () => intake()!,
      keep: (changes) => this.state.keep(changes),
      ...(this.picking.mayShare(intake()!.vehicle.reg_number) && { confirmNew: () => Promise.resolve(true) }),
    });
    if (!isSaved) return;
    // Declining a draft takes effect only after the save, so it stays on offer if nothing was
    // saved.
    if (draft && !continuesDraft) this.orders.stopOffering(draft);
    await this.openNextPage(continuesDraft ? draft : undefined);
  });

  /** Scrolls to the field with the error. */
  private show(name: string): void {
    this.customerForm()?.reveal(name);
    this.vehicleCard()?.reveal(name);
    // A revealed field may not be in the page until the next rendering, so scrolling waits for it.
    // The injector is passed because this runs outside an injection context.
    afterNextRender(() => showField(this.host, name), { injector: this.injector });
  }

  private async openNextPage(draft?: string): Promise<void> {
    const intake = this.state.intake()!;
    const params = { ...nextPageParams(intake), begun: { intake: this.visit, draft } };
    // before the next page covers this one, because the draft is only written while its page is visible
    this.state.keep({ touched: false });
    if (this.switches().inspection_enabled)
      await this.navigation.push('ChooseInspectionPage', { ...params, appointment_status: intake.booked.appointment_status });
    else await this.navigation.push('CreateRepairOrder', { ...params, mode: 'CREATE' });
  }
}
