import { afterNextRender, Component, ElementRef, inject, Injector, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { validateEmail } from '#core/words/validation';
import { HeaderComponent } from '#shared/header.component';
import { showField } from '#shared/show-field';
import { toGarageProperties } from '#backend/garage-properties';
import { GaragePropertyService } from '#backend/garage-property.service';
import { CustomerFormComponent } from '#blocks/customers/customer-form.component';
import { registrationError } from '#rules/registration/registration-error';
import { RegistrationService } from '#blocks/registration/registration.service';
import { RegistrationFieldsComponent } from '#blocks/vehicles/registration-fields.component';
import { VehicleCardComponent } from '#blocks/vehicles/vehicle-card.component';
import { RegistrationState } from './registration.state';
import { UnfinishedInputComponent } from '#shared/unfinished-input.component';

/** Registers a new customer with a vehicle, without an order. */
@Component({
  imports: [
    UnfinishedInputComponent,
    CustomerFormComponent,
    HeaderComponent,
    RegistrationFieldsComponent,
    VehicleCardComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
  ],
  providers: [RegistrationState],
  templateUrl: './add-customer.page.html',
})
export default class AddCustomerPage {
  private readonly properties = inject(GaragePropertyService);
  private readonly registrations = inject(RegistrationService);
  private readonly analytics = inject(AnalyticsService);
  private readonly util = inject(UtilService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly page = pageRef();
  readonly state = inject(RegistrationState);
  readonly t = t;
  readonly isEmail = validateEmail;

  private readonly customerForm = viewChild.required(CustomerFormComponent);
  private readonly vehicleCard = viewChild.required(VehicleCardComponent);
  readonly switches = signal(toGarageProperties([]));

  ionViewWillEnter(): void {
    this.properties.getGarageProperties().then(
      // the model year is only asked for in the first order
      (switches) => this.switches.set({ ...switches, manufacture_year_require: false }),
      () => undefined, // then no field is mandatory
    );
  }

  save = userAction(async () => {
    this.analytics.trackEvent('Click', 'proceedToRepairOrderClick');
    const error = registrationError(this.state.registration(), this.switches(), this.state.place, this.isEmail);
    if (!error) return this.store();
    this.show(error.field);
    await this.util.presentToast(error.message);
  });

  /** Saves the registration. The form can't be edited meanwhile. */
  readonly store = userAction(async () => {
    const { state } = this;
    const { place, papers, registration } = state;
    const isSaved = await this.registrations.store({
      place,
      papers,
      registration,
      keep: (changes) => state.keep(changes),
    });
    if (!isSaved) return;
    state.finish();
    this.page.close();
    await this.util.presentToast('Customer added successfully', 'done');
  });

  /** Scrolls to a field that prevents saving. */
  private show(name: string): void {
    this.customerForm().reveal(name);
    this.vehicleCard().reveal(name);
    afterNextRender(() => showField(this.host, name), { injector: this.injector });
  }
}
