import { currencies } from '#rules/money/currency-list';
import { texts } from './engine/records';

// Countries, currencies, languages, time zones and insurers, which are the same for all garages.

// code, phone code, currencies, name; code that depends on the country uses "USA" for miles and short addresses
const COUNTRIES = `
AD 376 - Andorra|AE 971 AED United Arab Emirates|AU 61 AUD Australia|BD 880 BDT Bangladesh|BE 32 EUR Belgium|BH 973 BHD Bahrain
BR 55 BRL Brazil|CA 1 CAD Canada|CH 41 CHF Switzerland|CN 86 CNY China|DE 49 EUR Germany|DK 45 DKK Denmark|EG 20 EGP Egypt
ES 34 EUR Spain|FR 33 EUR France|GB 44 GBP United Kingdom|GH 233 GHS Ghana|ID 62 IDR Indonesia|IE 353 EUR Ireland|IN 91 INR India
IQ 964 IQD,USD Iraq|IT 39 EUR Italy|JO 962 JOD Jordan|JP 81 JPY Japan|KE 254 KES Kenya|KW 965 KWD Kuwait|LB 961 LBP,USD Lebanon
LK 94 LKR Sri Lanka|MA 212 MAD Morocco|MX 52 MXN Mexico|MY 60 MYR Malaysia|NG 234 NGN Nigeria|NL 31 EUR Netherlands
NO 47 NOK Norway|NP 977 NPR Nepal|NZ 64 NZD New Zealand|OM 968 OMR Oman|PH 63 PHP Philippines|PK 92 PKR Pakistan|PL 48 PLN Poland
PT 351 EUR Portugal|QA 974 QAR Qatar|SA 966 SAR Saudi Arabia|SE 46 SEK Sweden|SG 65 SGD Singapore|TH 66 THB Thailand
TR 90 TRY Türkiye|TZ 255 TZS Tanzania|UG 256 UGX Uganda|USA 1 USD United States|VN 84 VND Vietnam|ZA 27 ZAR South Africa
`;

const entries = (table: string) => table.trim().split(/[|\n]/);

export const countries = entries(COUNTRIES).map((entry, index) => {
  const [country_code = '', phone_code = '', codes = '', ...words] = entry.split(' ');
  const country_name = words.join(' ');
  const own = codes.split(',').flatMap((code) => currencies.filter(({ currency_code }) => currency_code === code));
  return { country_id: index + 1, country_code, country_name, display_name: country_name, phone_code, currencies: own };
});

export const languages = [
  { language_id: 1, language_name: 'English', language_code: 'en', display_name: 'English' },
  { language_id: 2, language_name: 'Spanish', language_code: 'sp', display_name: 'Español' },
  { language_id: 3, language_name: 'Arabic', language_code: 'ar', display_name: 'العربية' },
];

// `Intl.supportedValuesOf` lists these under their previous names
const RENAMED = [
  'America/Argentina/Buenos_Aires',
  'Asia/Ho_Chi_Minh',
  'Asia/Kathmandu',
  'Asia/Kolkata',
  'Asia/Yangon',
  'Europe/Kyiv',
  'UTC',
];

const offsetOf = (zone: string) =>
  new Intl.DateTimeFormat('en', { timeZone: zone, timeZoneName: 'longOffset' })
    .formatToParts()
    .find(({ type }) => type === 'timeZoneName')!
    .value.replace(/^GMT$/, 'GMT+00:00');

const platformName = (zone: string) => new Intl.DateTimeFormat('en', { timeZone: zone }).resolvedOptions().timeZone;

let zones: { time_zone: string; value: string }[] | undefined;
// created on first use, since it takes a moment
export const timeZones = () => {
  if (zones) return zones;
  const previous = RENAMED.map(platformName);
  const names = [...Intl.supportedValuesOf('timeZone').filter((zone) => !previous.includes(zone)), ...RENAMED].sort();
  return (zones = names.map((value) => ({ time_zone: `${value.replaceAll('_', ' ')} (${offsetOf(value)})`, value })));
};

export const insurers = ['Bajaj Allianz', 'HDFC ERGO', 'ICICI Lombard', 'New India Assurance', 'Tata AIG', 'Malath', 'Tawuniya'].map(
  (insurance_company_name, index) => ({ id: index + 1, insurance_company_name }),
);

/** Details of the insurer that are copied to the vehicle. */
export const insurerDetails = {
  ...texts('insurance_company_address insurance_company_gstin insurance_company_group_gst_number insurance_company_street'),
  ...texts('insurance_company_additional_street insurance_company_building_number insurance_company_additional_number'),
  ...texts('insurance_company_neighbourhood insurance_company_city insurance_company_state insurance_company_pincode'),
  ...texts('insurance_company_country_code'),
};
