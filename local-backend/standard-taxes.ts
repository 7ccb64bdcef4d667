type Component = readonly [name: string, percent: number];
type Tax = readonly [name: string, components: readonly Component[]];

// Country, percentage, name. "-" if the rate depends on the region, the garage's size or the year, so that the owner has to enter it.
const STANDARD = `
AD 4.5 IGI|AE 5 VAT|AU 10 GST|BD - VAT|BE 21 BTW/TVA|BH 10 VAT|CA - GST/HST|CH 8.1 MWST/TVA/IVA|CN - VAT|DE 19 MwSt.|DK 25 Moms
EG 14 VAT|ES 21 IVA|FR 20 TVA|GB 20 VAT|GH - VAT|ID - PPN|IE 23 VAT|IT 22 IVA|JP 10 Consumption tax|KE 16 VAT|LB - VAT|LK 18 VAT
MA 20 TVA|MX - IVA|NG 7.5 VAT|NL 21 BTW|NO 25 MVA|NP 13 VAT|NZ 15 GST|OM 5 VAT|PH 12 VAT|PL 23 VAT|PT - IVA|SA 15 VAT|SE 25 Moms
SG 9 GST|TH - VAT|TR 20 KDV|TZ - VAT|UG 18 VAT|USA - Sales tax|VN - VAT|ZA 15 VAT
`;

const gst = (percent: number): Tax => [
  `GST ${percent}%`,
  [
    ['CGST', percent / 2],
    ['SGST', percent / 2],
  ],
];

/** The taxes that a new garage in this country starts with, the usual one first. A tax without components still needs its rate. */
export function standardTaxes(country_code: string, translate: (english: string) => string): Tax[] {
  if (country_code === 'IN') return [18, 28, 12, 5].map(gst);
  const entry = STANDARD.split(/[|\n]/).find((value) => value.startsWith(`${country_code} `)) ?? '- - Tax';
  const [, percent, ...words] = entry.split(' ');
  const name = translate(words.join(' '));
  return [percent === '-' ? [name, []] : [`${name} ${percent}%`, [[name, Number(percent)]]]];
}
