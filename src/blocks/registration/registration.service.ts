import { inject, Injectable } from '@angular/core';
import { Leaving } from '#core/pages/leaving';
import { LoaderService } from '#core/backend/loader';
import { told } from '#core/typed/both-changed';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import { addedTo, customerForm, type CustomerForm, type SystemCountry } from '#rules/customers/customer-form';
import { CUSTOMER_NAMES } from '#rules/customers/customer-rules';
import { vehiclesWithPlate } from '#rules/vehicles/known-plate';
import { latestVehicle } from '#rules/vehicles/latest-vehicle';
import type { VehiclePapers } from '#blocks/vehicles/vehicle-papers';
import { saveRegistration, type Saving } from '#rules/registration/save-registration';

/** Stores what a page has taken down, with the pictures of the vehicle's papers. */
@Injectable({ providedIn: 'root' })
export class RegistrationService {
  private readonly backend = inject(CustomerService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly leaving = inject(Leaving);

  /** False when something is left to do for the user, who knows of it. */
  async store({ papers, ...saving }: Omit<Saving, 'backend' | 'link'> & { papers?: VehiclePapers }): Promise<boolean> {
    const { backend } = this;
    const { registration: taken } = saving;
    if (papers && !(await this.loader.during(papers.send()))) {
      await this.util.presentToast('A picture could not be uploaded. Try again, or take it out.');
      return false;
    }
    const { storedCustomer, storedVehicle } = taken();
    // the pictures of a paper are stored as a whole, with those that a colleague has added since
    if (papers?.isEdited() && storedCustomer && storedVehicle)
      papers.follow(await this.loader.during(latestVehicle(backend, storedCustomer.user_id, storedVehicle)));
    const registration = () => ({ ...taken(), vehicle: { ...taken().vehicle, ...papers?.images() } });
    const isSaved = await saveRegistration({
      mayAdd: () => this.confirmSharedPlate(taken().vehicle.reg_number!, saving.place.garage.garage_id),
      ...saving,
      registration,
      backend,
      link: (customers) => this.link(customers, taken().customer, saving.place.country),
    });
    if (!isSaved) return false;
    this.leaving.settle();
    papers?.load(taken().vehicle);
    return true;
  }

  /** Asks about a plate that a vehicle of the garage bears already: as a rule it is the same vehicle. */
  async confirmSharedPlate(plate: string, garage_id: number): Promise<boolean> {
    const existing = await vehiclesWithPlate(this.backend, plate, garage_id);
    if (!existing.length) return true;
    const question = 'Are you sure you want to continue with the same vehicle registration number?';
    return this.util.confirm('Registration number exists', question, 'Yes', 'No');
  }

  /** What somebody lacks that was typed is added to them, and told with their name. */
  private link(customers: CustomerData[], typed: CustomerForm, country: SystemCountry): Promise<CustomerData | undefined> {
    const choices = customers.map((value) => {
      const added = told({ written: CUSTOMER_NAMES.written }, addedTo(customerForm(value, country), typed));
      const texts = added.map(({ name, now }) => `${name}: ${now}`).join(', ');
      return { label: texts ? t('{{name}} (will be added: {{texts}})', { name: value.display_name, texts }) : value.display_name, value };
    });
    return this.util.choose('Existing customer', choices, customers[0], 'OK', 'Select customer to be linked.');
  }
}
