/** The currencies that a garage can choose: code, symbol and name. */
const CURRENCIES = `
AED د.إ UAE Dirham|AUD A$ Australian Dollar|BDT ৳ Bangladeshi Taka|BHD .د.ب Bahraini Dinar|BRL R$ Brazilian Real
CAD C$ Canadian Dollar|CHF CHF Swiss Franc|CNY ¥ Chinese Yuan|DKK kr Danish Krone|EGP E£ Egyptian Pound|EUR € Euro
GBP £ British Pound|GHS ₵ Ghanaian Cedi|IDR Rp Indonesian Rupiah|INR ₹ Indian Rupee|IQD ع.د Iraqi Dinar|JOD د.ا Jordanian Dinar
JPY ¥ Japanese Yen|KES KSh Kenyan Shilling|KWD د.ك Kuwaiti Dinar|LBP ل.ل Lebanese Pound|LKR Rs Sri Lankan Rupee
MAD د.م. Moroccan Dirham|MXN MX$ Mexican Peso|MYR RM Malaysian Ringgit|NGN ₦ Nigerian Naira|NOK kr Norwegian Krone
NPR रू Nepalese Rupee|NZD NZ$ New Zealand Dollar|OMR ر.ع. Omani Rial|PHP ₱ Philippine Peso|PKR Rs Pakistani Rupee
PLN zł Polish Zloty|QAR ر.ق Qatari Riyal|SAR ر.س Saudi Riyal|SEK kr Swedish Krona|SGD S$ Singapore Dollar|THB ฿ Thai Baht
TRY ₺ Turkish Lira|TZS TSh Tanzanian Shilling|UGX USh Ugandan Shilling|USD $ US Dollar|VND ₫ Vietnamese Dong|ZAR R South African Rand
`;

export const currencies = CURRENCIES.trim()
  .split(/[|\n]/)
  .map((entry, index) => {
    const [currency_code = '', currency_symbol = '', ...name] = entry.split(' ');
    return { currency_id: index + 1, currency_code, currency_symbol, currency_name: name.join(' ') };
  });
