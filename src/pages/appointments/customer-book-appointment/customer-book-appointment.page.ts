import { afterNextRender, Component, computed, ElementRef, inject, Injector, signal, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { NavigationService } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { showField } from '#shared/show-field';
import { CustomerService } from '#backend/customer.service';
import { type GarageProperties, toGarageProperties } from '#backend/garage-properties';
import { GaragePropertyService } from '#backend/garage-property.service';
import { keepCodePriced } from '#blocks/codes/follow-code';
import { CustomerFormComponent } from '#blocks/customers/customer-form.component';
import { businessError } from '#rules/customers/customer-rules';
import { customerQuery } from '#rules/customers/phone-number';
import { latestRegistration } from '#rules/registration/latest-registration';
import { OwnedVehicleService } from '#blocks/registration/owned-vehicle.service';
import { storedRegistration } from '#rules/registration/registration';
import { type Found, RegistrationSearchComponent, type Search } from '#blocks/registration/registration-search.component';
import { RegistrationService } from '#blocks/registration/registration.service';
import { appointmentRequest, type Moment, saveAppointment, searchedPlate } from './booking';
import { BookingState } from './booking.state';
import { bookingError, type Step } from './booking-errors';
import { VisitStepComponent } from './visit-step.component';

const DOUBLE_TAP_MS = 300;

/** Books an appointment while the customer is on the phone. */
@Component({
  imports: [
    CustomerFormComponent,
    FormsModule,
    HeaderComponent,
    RegistrationSearchComponent,
    VisitStepComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonToggle,
  ],
  providers: [BookingState],
  templateUrl: './customer-book-appointment.page.html',
})
export default class CustomerBookAppointmentPage {
  private readonly backend = inject(CustomerService);
  private readonly properties = inject(GaragePropertyService);
  private readonly registrations = inject(RegistrationService);
  private readonly ownedVehicles = inject(OwnedVehicleService);
  private readonly navigation = inject(NavigationService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly state = inject(BookingState);
  readonly t = t;
  readonly hints = { reg_number: text('Registration number'), customer_name: text('Customer name / phone number') };

  private readonly content = viewChild.required(IonContent);
  private readonly search = viewChild(RegistrationSearchComponent);
  private readonly customerForm = viewChild(CustomerFormComponent);
  private readonly visit = viewChild(VisitStepComponent);

  /**
   * The garage's settings for mandatory fields. Only those for the email address and the plate apply to a booking. The others apply when
   * the order is created.
   */
  readonly switches = signal<GarageProperties>(toGarageProperties([]));
  private readonly priceWithCode = keepCodePriced(this.state.code);

  ionViewWillEnter(): void {
    this.properties.getGarageProperties().then(
      ({ customer_email_required, validate_registration_number }) =>
        this.switches.set({ ...toGarageProperties([]), customer_email_required, validate_registration_number }),
      () => undefined, // if the settings can't be loaded, no more fields are mandatory
    );
    if (this.state.booking().storedVehicle) void this.refresh();
    else void this.search()?.find();
  }
  ionViewDidEnter(): void {
    if (!this.state.query().text && !this.state.booking().touched) void this.host.querySelector('ion-searchbar')?.setFocus();
  }

  readonly findMatches = async ({ by, text }: Search): Promise<Found[]> => {
    const { country, garage } = this.state.place;
    if (by === 'customer_name') {
      const query = customerQuery(text, country.phone_code);
      const { customer_list } = await this.backend.universalSearchForCustomer(garage.garage_id, query);
      return customer_list.map((customer) => {
        const { user_id: id, display_name: title, mobile_number: number } = customer;
        return { id, title, number, customer };
      });
    }
    const { plate, isSearched } = searchedPlate(text);
    if (!isSearched) return [];
    const { user_vehicle_list } = await this.backend.getVehiclesByRegNoV2(plate, garage.garage_id);
    return user_vehicle_list.map((vehicle) => {
      const { user_car_id: id, reg_number: title = '', display_name } = vehicle;
      return { id, title, note: display_name ?? '', vehicle };
    });
  };

  /** Opens the found vehicle with its own customer, even if another customer was chosen before. */
  readonly openMatch = async ({ customer, vehicle }: Found): Promise<void> => {
    const searchText = this.state.query();
    const owner = await this.loader.during(this.backend.getCustomerById(customer?.user_id ?? vehicle!.user_id!));
    const chosen = vehicle ?? (await this.ownedVehicles.choose(owner));
    // the user may have changed the search in the meantime
    if (chosen && this.state.query() === searchText) this.state.open(storedRegistration(chosen, owner, this.state.place));
  };

  readonly leftBooking = computed(() => {
    const { customer, vehicle } = this.state.leftBooking()?.booking ?? {};
    return customer && { plate: vehicle?.reg_number, name: customer.display_name };
  });
  readonly resume = async (): Promise<void> => {
    this.state.resume(this.state.leftBooking()!);
    await this.refresh();
  };

  /** Loads customer and vehicle again, because they may have changed since they were chosen. */
  private refresh = userAction(async () => {
    const previous = this.state.booking();
    const latest = await latestRegistration(this.backend, previous, this.state.place);
    if (!latest || this.state.booking() !== previous) return;
    this.state.keep(latest.registration);
    if (latest.isSold) await this.util.presentToast('This vehicle has a new owner. Please check the customer.');
  });

  private lastStepChange = 0;
  /** Whether this is the second tap of a double tap, which hits a button of the other step. */
  private isSecondTap(): boolean {
    return Date.now() - this.lastStepChange < DOUBLE_TAP_MS;
  }

  next = userAction(async () => {
    if (this.isSecondTap()) return;
    const error = businessError(this.state.booking().customer, this.state.place.country);
    if (!error) return this.goTo('visit');
    this.show(error.field);
    await this.util.presentToast(error.message);
  });
  back(): void {
    this.goTo('customer');
  }
  private goTo(step: Step): void {
    this.lastStepChange = Date.now();
    this.state.step.set(step);
    void this.content().scrollToTop();
  }

  book = userAction(async () => {
    if (this.isSecondTap()) return;
    const { code, place, today } = this.state;
    if (!(await this.loader.during(this.priceWithCode()))) return;
    const time = this.visit()?.time();
    const moment = time?.moment();
    const isOver = time?.isOver();
    const codeRefusal = code.invalidReason();
    const error = bookingError(this.state.booking(), { place, today, switches: this.switches(), moment, isOver, codeRefusal });
    if (!error) {
      // a booking that was sent without getting a response may itself occupy the slot
      const isTaken = !this.state.booking().sentFor && (await time!.warnIfTaken());
      return isTaken ? undefined : this.store(moment!);
    }
    this.state.step.set(error.step);
    this.show(error.field);
    await this.util.presentToast(error.message);
  });

  /** Stores customer, vehicle and appointment. The page is locked meanwhile. After a failure, what is already stored isn't sent again. */
  readonly store = userAction(async (moment: Moment) => {
    const { place, code } = this.state;
    const keep = (changes: Parameters<BookingState['keep']>[0]) => this.state.keep(changes);
    const mayAdd = () => this.confirmSharedPlate(this.state.booking().vehicle.reg_number!);
    const isSaved = await this.registrations.store({ place, registration: () => this.state.booking(), keep, confirmNew: mayAdd });
    if (!isSaved) return;
    const booking = this.state.booking();
    const request = appointmentRequest(booking, moment, code.reference(), place.garage.garage_id);
    await saveAppointment({ backend: this.backend, request, zone: place.garage.time_zone, booking, keep });
    this.state.finish();
    void this.util.presentToast('Appointment booked successfully', 'done');
    await this.navigation.setRoot('Dashboard');
    await this.navigation.push('AppointmentsPage');
  });

  /** Asks whether two vehicles may have the same plate. If not, shows the existing vehicle so that the user can choose it. */
  private async confirmSharedPlate(plate: string): Promise<boolean> {
    const isConfirmed = await this.registrations.confirmSharedPlate(plate, this.state.place.garage.garage_id);
    if (!isConfirmed) {
      this.state.query.set({ by: 'reg_number', text: plate });
      this.goTo('customer');
    }
    return isConfirmed;
  }

  /** Scrolls to the field with the error. */
  private show(name: string): void {
    const show = () => {
      this.customerForm()?.reveal(name);
      setTimeout(() => showField(this.host, name));
    };
    afterNextRender(show, { injector: this.injector });
  }
}
