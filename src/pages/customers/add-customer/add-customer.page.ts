import { afterNextRender, Component, ElementRef, inject, Injector, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { AnalyticsService } from '../../../app/core/analytics';
import { guard } from '../../../app/core/busy';
import { pageRef } from '../../../app/core/navigation';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { validateEmailAddress } from '../../../app/core/validation';
import { HeaderComponent } from '../../../app/shared/header.component';
import { showField } from '../../../app/shared/show-field';
import { toGarageProperties } from '../../../backend/garage-properties';
import { GaragePropertyService } from '../../../backend/garage-property.service';
import { CustomerFormComponent } from '../../../domain/customers/customer-form.component';
import { registrationFault } from '../../../domain/registration/faults';
import { RegistrationService } from '../../../domain/registration/registration.service';
import { RegistrationFieldsComponent } from '../../../domain/vehicles/registration-fields.component';
import { VehicleCardComponent } from '../../../domain/vehicles/vehicle-card.component';
import { RegistrationState } from './registration.state';

/** Takes down a new customer with a vehicle, without an order. */
@Component({
  imports: [
    ...[CustomerFormComponent, HeaderComponent, RegistrationFieldsComponent, VehicleCardComponent],
    ...[IonButton, IonCard, IonContent, IonFooter, IonIcon, IonItem, IonLabel],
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
  readonly isEmail = validateEmailAddress;

  private readonly customerForm = viewChild.required(CustomerFormComponent);
  private readonly vehicleCard = viewChild.required(VehicleCardComponent);
  readonly switches = signal(toGarageProperties([]));

  ionViewWillEnter(): void {
    this.properties.getGarageProperties().then(
      // the model year is asked for with the first order
      (switches) => this.switches.set({ ...switches, manufacture_year_require: false }),
      () => undefined, // nothing is mandatory then
    );
  }

  save = guard(async () => {
    this.analytics.trackEvent('Click', 'proceedToRepairOrderClick');
    const fault = registrationFault(this.state.registration(), this.switches(), this.state.place, this.isEmail);
    if (!fault) return this.store();
    this.show(fault.field);
    await this.util.presentToast(fault.message);
  });

  /** Nothing can be changed meanwhile. */
  readonly store = guard(async () => {
    const { state } = this;
    const { place, papers, registration } = state;
    const isSaved = await this.registrations.store({
      ...{ place, papers, registration, keep: (changes) => state.keep(changes) },
      mayAdd: () => this.registrations.mayShare(registration().vehicle.reg_number!, place.garage.garage_id),
    });
    if (!isSaved) return;
    state.finish();
    this.page.close();
    await this.util.presentToast('Customer added successfully', 'done');
  });

  /** Brings the field into sight that holds up the form. */
  private show(name: string): void {
    this.customerForm().reveal(name);
    this.vehicleCard().reveal(name);
    afterNextRender(() => showField(this.host, name), { injector: this.injector });
  }
}
