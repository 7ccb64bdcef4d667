import { Component, inject, viewChild } from '@angular/core';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ADDRESS_LINE, DETAILS, EMAIL } from '#rules/customers/customer-rules';
import { VEHICLE_FIELDS, type VehicleField } from '#rules/vehicles/vehicle-rules';
import { PropertyFormComponent, type Setting, type SettingGroup } from '../property-form/property-form.component';

// the captions are the labels that these fields have in the forms
const customer = [EMAIL, ADDRESS_LINE, ...DETAILS].flatMap(({ label, switch: property }) => (property ? { property, caption: label } : []));
const vehicle = (...names: VehicleField[]) =>
  names.map((name): Setting => ({ property: VEHICLE_FIELDS[name].demand, caption: VEHICLE_FIELDS[name].label }));

/** Sets which fields are mandatory for customers, vehicles and orders. */
@Component({
  imports: [PropertyFormComponent],
  template: `<app-property-form [heading]="t('Mandatory fields')" [groups]="groups" (saved)="leave()" />`,
})
export default class MandatoryFieldsPage {
  private readonly util = inject(UtilService);
  private readonly page = pageRef();
  private readonly form = viewChild.required(PropertyFormComponent);
  readonly t = t;

  readonly groups: SettingGroup[] = [
    { heading: text('Customer'), settings: customer },
    {
      heading: text('Vehicle'),
      settings: [
        ...vehicle('engine_number', 'vin_number', 'number_of_cylinder', 'vehicle_color'),
        { property: 'odometer_required', caption: text('Odometer') },
      ],
    },
    {
      heading: text('Insurance'),
      settings: vehicle(
        ...(['insurance_company_id', 'insurance_company_gstin', 'insurance_company_address'] as const),
        ...(['insurance_number', 'insurance_expiry_date'] as const),
      ),
    },
    {
      heading: text('Checks'),
      settings: [
        { property: 'vin_fixed_length', caption: text('Accept VINs that are not 17 characters long') },
        { property: 'validate_registration_number', caption: text('Check Saudi number plates (3 letters, 4 digits)') },
        { property: 'tag_mandatory', caption: text('Orders need at least one tag') },
      ],
    },
  ];

  constructor() {
    askBeforeLeaving(() => this.form().confirmLeaving());
  }

  leave(): void {
    this.page.close();
    void this.util.alert('', 'All selected fields will become mandatory in repair order screen');
  }
}
