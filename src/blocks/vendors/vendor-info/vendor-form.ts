import type { FieldLabels } from '#core/typed/describe-conflicts';
import { text } from '#core/words/text';
import type { CreateVendorRequest, GarageVendor } from '#backend/vendors';
import { missingPart, vendorAddress } from '#rules/addresses/address';
import { MANDATORY } from '#rules/customers/customer-rules';

export const VENDOR_NAMES: FieldLabels<CreateVendorRequest> = {
  withValue: {
    vendor_name: text('Vendor name'),
    phone: text('Phone'),
    email: text('Email'),
    ...vendorAddress.names,
    tax_number: text('Tax no.'),
    group_tax_number: text('Group tax no.'),
    pan: text('PAN'),
  },
  withoutValue: { country_code: text('Country') },
};

export const newVendor = (garage_id: number, inSaudiArabia: boolean, vendor_name = ''): CreateVendorRequest => ({
  garage_id,
  vendor_name,
  country_code: inSaudiArabia ? 'SA' : undefined,
});

/** The members of a stored vendor that the client may change. The backend sets its id and credit. */
export function vendorRequest(vendor: GarageVendor): CreateVendorRequest {
  const { garage_id, vendor_name, email, phone, pan, tax_number, group_tax_number } = vendor;
  const address = vendorAddress.in(vendorAddress.of(vendor));
  return { garage_id, vendor_name, email, phone, pan, tax_number, group_tax_number, ...address };
}

/** `isAddressNeeded`: purchases in Saudi Arabia need the vendor's complete address. */
export function vendorError(vendor: CreateVendorRequest, isAddressNeeded: boolean) {
  if (!vendor.vendor_name.trim()) return { field: 'vendor_name', message: text('Please enter vendor name') };
  const address = vendorAddress.of(vendor);
  const field = isAddressNeeded && (missingPart(address, null) ?? (address.country_code ? undefined : 'country_code'));
  return field ? { field, message: MANDATORY } : undefined;
}
