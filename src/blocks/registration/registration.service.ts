import { inject, Injectable } from '@angular/core';
import { Leaving } from '#core/pages/leaving';
import { LoaderService } from '#core/backend/loader';
import { toConflicts } from '#core/typed/describe-conflicts';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import { addedDetails, customerForm, type CustomerForm, type SystemCountry } from '#rules/customers/customer-form';
import { CUSTOMER_NAMES } from '#rules/customers/customer-rules';
import { vehiclesWithPlate } from '#rules/vehicles/vehicles-by-plate';
import { latestVehicle } from '#rules/vehicles/latest-vehicle';
import type { VehiclePapers } from '#blocks/vehicles/vehicle-papers';
import { saveRegistration, type Saving } from '#rules/registration/save-registration';

/** Saves the vehicle and customer that the user has entered, with the pictures of the vehicle's papers. */
@Injectable({ providedIn: 'root' })
export class RegistrationService {
  private readonly backend = inject(CustomerService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly leaving = inject(Leaving);

  /** Returns false if the user still has to do something, which a message has told them. */
  async store({ papers, ...saving }: Omit<Saving, 'backend' | 'link'> & { papers?: VehiclePapers }): Promise<boolean> {
    const { backend } = this;
    const { registration: entered } = saving;
    if (papers && !(await this.loader.during(papers.send()))) {
      await this.util.presentToast('A picture could not be uploaded. Try again, or remove it.');
      return false;
    }
    const { storedCustomer, storedVehicle } = entered();
    // all pictures of a paper are saved together, so those that a colleague has added since must be included
    if (papers?.isEdited() && storedCustomer && storedVehicle)
      papers.follow(await this.loader.during(latestVehicle(backend, storedCustomer.user_id, storedVehicle)));
    const registration = () => ({ ...entered(), vehicle: { ...entered().vehicle, ...papers?.images() } });
    const isSaved = await saveRegistration({
      confirmNew: () => this.confirmSharedPlate(entered().vehicle.reg_number!, saving.place.garage.garage_id),
      ...saving,
      registration,
      backend,
      link: (customers) => this.link(customers, entered().customer, saving.place.country),
    });
    if (!isSaved) return false;
    this.leaving.settle();
    papers?.load(entered().vehicle);
    return true;
  }

  /** Asks whether to continue if the garage already has a vehicle with this plate, because it is usually the same vehicle. */
  async confirmSharedPlate(plate: string, garage_id: number): Promise<boolean> {
    const existing = await vehiclesWithPlate(this.backend, plate, garage_id);
    if (!existing.length) return true;
    const question = 'Are you sure you want to continue with the same vehicle registration number?';
    return this.util.confirm('Registration number already exists', question, 'Yes', 'No');
  }

  /** Lets the user choose an existing customer. Typed details that this customer lacks will be added, and are listed next to the name. */
  private link(customers: CustomerData[], typed: CustomerForm, country: SystemCountry): Promise<CustomerData | undefined> {
    const choices = customers.map((value) => {
      const added = toConflicts({ withValue: CUSTOMER_NAMES.withValue }, addedDetails(customerForm(value, country), typed));
      const texts = added.map(({ name, now }) => `${name}: ${now}`).join(', ');
      return { label: texts ? t('{{name}} (will be added: {{texts}})', { name: value.display_name, texts }) : value.display_name, value };
    });
    return this.util.choose('Existing customer', choices, customers[0], 'OK', 'Select customer to be linked.');
  }
}
