import { t } from '#core/words/translation';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { addressLines, customerAddress, insurerAddress } from '#rules/addresses/address';

export interface Party {
  heading: string;
  lines: (string | null | undefined)[];
}

export const taxNumberText = (number: string | null | undefined) => number && `${t('Tax no.')}: ${number}`;

export function customerParty(customer: CustomerData | undefined, garageCountry: string | undefined): Party {
  const { display_name, customer_details, additional_number, gst, mobile_number, email } = customer ?? {};
  const address = { ...customerAddress.of(customer_details?.customer_address ?? {}), additional_number };
  return {
    heading: t('Customer'),
    lines: [display_name, ...addressLines(address, garageCountry), taxNumberText(gst), mobile_number, email],
  };
}

/** `insured`: a vehicle or an order. Both contain the insurer's data. */
export function insurerParty(insured: Partial<UserCar>, garageCountry: string | undefined): Party {
  const { insurance_company, insurance_number, insurance_company_gstin } = insured;
  const address = addressLines(insurerAddress.of(insured), garageCountry).join(', ');
  return {
    heading: t('Insurance company'),
    lines: [insurance_company, insurance_number, taxNumberText(insurance_company_gstin), address && `${t('Address')}: ${address}`],
  };
}
