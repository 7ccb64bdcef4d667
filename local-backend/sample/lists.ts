// The data of the sample garages. For more of everything, extend these lists and raise the numbers in sizes.ts.

const names = (first: string, last: string) => ({ first: first.split(' '), last: last.split(' ') });
/** First and last names that go together. */
export const NAMES = {
  IN: [
    names(
      'Priya Arjun Sneha Karthik Divya Rahul Meera Sanjay Deepa Vikram Nandini Harish Pooja Ganesh Revathi Ashok Shalini Naveen Sunita Mahesh',
      'Deshpande Iyer Reddy Hegde Shetty Nair Joshi Murthy Patil Kamath Bhat Menon Rao Gowda Krishnan Pai Kulkarni Fernandes',
    ),
  ],
  SA: [
    names('عبدالله نورة سلطان فهد محمد سارة خالد ريم فيصل هند', 'الشهري القحطاني العتيبي الغامدي الدوسري الزهراني الحربي المطيري'),
    names('Mohammed Khalid Fahad Noura Sultan Reem Faisal Sara', 'Al-Qahtani Al-Otaibi Al-Ghamdi Al-Dossary Al-Shehri Al-Zahrani'),
  ],
};
export const STREETS = {
  IN: ['CMH Road', '80 Feet Road', 'Old Airport Road', 'Double Road', 'Hosur Road', 'Outer Ring Road', 'Varthur Road'],
  SA: ['Olaya Street', 'Tahlia Street', 'King Abdullah Road', 'Makkah Road'],
};
export const COMPANIES = ['Namma Cabs', 'Cauvery Logistics', 'Silverline Infotech', 'Green Leaf Catering'];
export const INSURERS = {
  IN: ['Bajaj Allianz', 'ICICI Lombard', 'New India Assurance'],
  SA: ['Malath', 'Tawuniya'],
};
export const COLOURS = ['White', 'Silver', 'Grey', 'Red', 'Blue', 'Black', 'Brown'];

/** By make, its models: "Swift PETROL, …". All of them are also in makes-list.ts, with their classes. */
export const MAKES: Record<'CAR' | 'BIKE', Record<string, string>> = {
  CAR: {
    'Maruti Suzuki': 'Swift PETROL, Baleno PETROL, Brezza PETROL, Dzire DIESEL, Ertiga PETROL, Grand Vitara HYBRID, Wagon R PETROL',
    Hyundai: 'Creta DIESEL, Creta PETROL, i20 PETROL, Venue PETROL, Verna PETROL, Santro PETROL',
    Tata: 'Nexon PETROL, Nexon ELECTRIC, Tiago PETROL, Harrier DIESEL, Punch PETROL',
    Mahindra: 'Scorpio DIESEL, XUV700 DIESEL, Thar DIESEL, Bolero DIESEL',
    Honda: 'City PETROL, Amaze PETROL, Jazz PETROL',
    Toyota: 'Innova DIESEL, Fortuner DIESEL, Camry HYBRID, Corolla PETROL, Hilux DIESEL, Land Cruiser PETROL',
    Kia: 'Seltos PETROL, Sonet DIESEL, Carens PETROL',
    Nissan: 'Patrol PETROL, Sunny PETROL, Magnite PETROL',
    Ford: 'EcoSport DIESEL, Endeavour DIESEL, Taurus PETROL',
    Volkswagen: 'Polo PETROL, Virtus PETROL, Taigun PETROL',
  },
  BIKE: {
    Hero: 'Splendor PETROL, Passion PETROL, Glamour PETROL',
    Bajaj: 'Pulsar PETROL, Platina PETROL, Chetak ELECTRIC',
    TVS: 'Apache PETROL, Jupiter PETROL, iQube ELECTRIC',
    'Royal Enfield': 'Classic 350 PETROL, Himalayan PETROL, Meteor PETROL',
    Honda: 'Activa PETROL, Shine PETROL, Unicorn PETROL',
    Yamaha: 'FZ PETROL, R15 PETROL, Fascino HYBRID',
  },
};

/**
 * By category, the name, unit and price of its parts: "Oil filter Piece 210, …". Prices include tax. "Brakes > Small parts" is a category
 * within another one. Everyday parts come first. Those in FITTED_PARTS exist for each model.
 */
export const PARTS: Record<string, string> = {
  'Engine and filters > Oils and fluids':
    'Engine oil 5W-30 Litre 620, Engine oil 15W-40 Litre 410, Coolant Litre 340, Brake fluid Litre 420, Gear oil Litre 520',
  'Engine and filters > Filters': 'Oil filter Piece 210, Air filter Piece 390',
  'Brakes > Pads, shoes and discs': 'Brake pads Set 1650',
  Electrical: 'Headlamp bulb Piece 320, Battery 45Ah Piece 5650, Battery 65Ah Piece 7400, Horn Piece 540, Fuse Piece 20',
  'Tyres and wheels':
    'Tyre 185/65 R15 Piece 5200, Tyre 205/55 R16 Piece 6900, Tyre 215/60 R17 Piece 8300, Wheel weight Piece 15, Tubeless valve Piece 40',
  'Body and cabin': 'Floor mat Set 1450, Car perfume Piece 250, Door edge guard Set 380',
  'Brakes > Small parts': 'Brake cleaner Piece 280, Bleeder screw Piece 35',
};
export const FITTED_PARTS: Record<string, string> = {
  'Engine and filters > Filters': 'Oil filter Piece 245, Air filter Piece 480, Fuel filter Piece 890, Cabin filter Piece 520',
  'Engine and filters > Ignition and belts':
    'Spark plug Piece 215, Timing belt Piece 2450, Alternator belt Piece 610, Engine mounting Piece 1680',
  'Brakes > Pads, shoes and discs': 'Front brake pads Set 1850, Rear brake shoes Set 1240, Brake disc Piece 3150, Brake cable Piece 560',
  Suspension:
    'Front shock absorber Piece 3480, Lower arm bush Piece 390, Stabiliser link Piece 760, Wheel bearing Piece 1320, Tie rod end Piece 680',
  Electrical: 'Wiper blade Piece 345, Tail lamp Piece 2150',
  'Body and cabin': 'Side mirror Piece 1980, Front bumper Piece 6200, Rear bumper Piece 5800, Door handle Piece 740, Windscreen Piece 7600',
};
/** By name, with the categories of the parts that they make. */
export const MANUFACTURERS: Record<string, string[]> = {
  'Deccan Filters': ['Filters'],
  'Nandi Brakes': ['Brakes'],
  'Kaveri Auto Parts': ['Tyres and wheels', 'Suspension', 'Body and cabin'],
  'Malnad Electricals': ['Electrical', 'Ignition and belts'],
  'Chola Oils': ['Oils and fluids'],
};

/**
 * By category, the name, hours and price of its services: "Oil change 1 450, …". Prices are without tax. Everyday services come first.
 * Those in FITTED_SERVICES exist for each make.
 */
export const SERVICES: Record<string, string> = {
  'Periodic service': 'Oil change 1 450, General service 3 2200, Vehicle wash 1 350, Full check-up 1 600',
  'Wheels and tyres': 'Wheel alignment 1 650, Wheel balancing 1 480, Tyre rotation 1 300, Puncture repair 1 150',
  Repair:
    'Brake pad replacement 1 600, AC gas refill 1 1650, Battery replacement 1 250, Engine scan 1 900, Coolant flush 1 700, Road test 1 300',
  'Body work': 'Interior cleaning 2 1500, Full polish 3 2600, Dent removal per panel 4 2400, Panel painting 6 3800',
};
export const FITTED_SERVICES: Record<string, string> = {
  'Periodic service': 'First service 2 900, Yearly service 3 3400, Major service 5 6800',
  Repair:
    'Brake overhaul 2 1200, Clutch overhaul 6 4500, Suspension repair 3 1800, Starter repair 2 950, Timing belt replacement 4 3200, Steering rack repair 5 4100, Gearbox overhaul 9 9800, Engine mounting replacement 2 1400, AC compressor replacement 4 2900, Radiator replacement 3 1900, Fuel injector cleaning 2 1750',
  'Body work':
    'Bumper repainting 5 3100, Windscreen replacement 3 1600, Door replacement 6 5200, Headlamp restoration 2 1100, Underbody coating 3 2700',
};

export interface Finding {
  /** "green", "yellow", "red", a choice or a text. */
  value?: string;
  note?: string;
  /** Names of services and parts that the garage proposes. */
  work?: string;
  /** The name of a file in `pictures`. */
  picture?: string;
}
/** By the name of the checkpoint. */
export const FINDINGS: Record<string, Finding> = {
  Wipers: { value: 'yellow', note: 'Leave stripes', work: 'Full check-up' },
  Body: { value: 'yellow', note: 'Scratch on the rear door', work: 'Panel painting' },
  Leaks: { value: 'red', note: 'Oil at the drain plug', work: 'Oil change, Oil filter', picture: 'oil-leak' },
  'Front brake pads': { value: 'red', note: '2 mm left', work: 'Brake pad replacement, Brake pads', picture: 'brake-pad' },
  'Tyre tread': { value: '3 mm' },
  Battery: { value: 'Weak', work: 'Battery replacement, Battery 45Ah' },
};

/** Payment methods, some with a pattern for their reference number. */
export const CHANNELS: [string, string?][] = [['CASH'], ['CASH'], ['DEBIT_CARD'], ['BANK_TRANSFER', 'NEFT########'], ['CHEQUE', '######']];
/** What customers write, by their rating. */
export const COMMENTS: Record<number, string[]> = {
  5: ['Good work, ready in time', 'Friendly people', 'Clear prices', 'The car came back clean'],
  4: ['A little late, but well done', 'Good work, not quite cheap'],
  3: ['The work is fine, but nobody told me that it takes a day longer', 'Had to ask twice for the old parts'],
  2: ['The noise was back after two days', 'Ready a day later than promised'],
};
/** Customers who asked for a part that wasn't in stock. */
export const ASKING_CUSTOMERS = ['Manoj Kumar', 'Deepa Rao', 'Arif Khan'];
/** The first vendor sells the categories that no other vendor lists in `sells`. */
export const VENDORS = {
  IN: [
    { vendor_name: 'Metro Spares', email: 'orders@metrospares.example', area: 'SP Road', tax_number: '29AAECM4512K1Z8' },
    { vendor_name: 'Hosur Tyres', area: 'Hosur Road', sells: ['Tyres and wheels'] },
    {
      vendor_name: 'Lakshmi Lubricants',
      email: 'sales@lakshmi.example',
      area: 'Magadi Road',
      tax_number: '29AAACL8831P1ZQ',
      sells: ['Oils and fluids'],
    },
    { vendor_name: 'Peenya Auto Electricals', area: 'Peenya Industrial Area', sells: ['Electrical'] },
  ],
  SA: [
    { vendor_name: 'Najd Spare Parts', email: 'orders@najdparts.example', area: 'Al Sinaiyah', tax_number: '300987654300003' },
    { vendor_name: 'Olaya Tyres', area: 'Olaya Street', sells: ['Tyres and wheels'] },
    { vendor_name: 'Tuwaiq Oils', area: 'Makkah Road', sells: ['Oils and fluids'] },
    { vendor_name: 'Diriyah Auto Electricals', area: 'Al Sinaiyah', sells: ['Electrical'] },
  ],
};

/** What a garage pays for besides parts. */
export interface Cost {
  expense_head: string;
  vendor_name: string;
  /** The usual amount, divided by the number of orders on a working day. */
  baseAmount: number;
  /** Whether the amount varies. */
  varies?: boolean;
  payment_mode: string;
  daysToPay?: number;
  /** Days of the month. -1 is the last one. */
  days: number[];
}
export const COSTS: Cost[] = [
  { expense_head: 'RENT', vendor_name: 'Landlord', baseAmount: 7000, payment_mode: 'BANK_TRANSFER', days: [1] },
  {
    expense_head: 'ELECTRICITY',
    vendor_name: 'Power company',
    baseAmount: 1150,
    varies: true,
    payment_mode: 'BANK_TRANSFER',
    daysToPay: 15,
    days: [12],
  },
  { expense_head: 'SALARY', vendor_name: 'Staff', baseAmount: 22000, payment_mode: 'BANK_TRANSFER', days: [-1] },
  {
    expense_head: 'TEA AND SNACKS',
    vendor_name: 'Tea stall',
    baseAmount: 95,
    varies: true,
    payment_mode: 'CASH',
    days: [3, 7, 11, 15, 19, 23, 27],
  },
];
export const CONTRACT = {
  name: 'Yearly care contract',
  description: 'Two washes and an oil filter free, the rest at a discount',
  amc_package_type: 'AMC',
  applicable_to: 'VEHICLE',
  validity_in_months: 12,
  discount_on_services: 10,
  discount_on_parts: 5,
  total_price: 2500,
};
/**
 * Names of services and parts. "Coolant 3" means three of them. The discount is subtracted from their sum. The last package is no longer
 * sold.
 */
export const PACKAGES = [
  {
    service_package_name: 'Car spa',
    description: 'Washed, cleaned inside and polished. Takes a day.',
    services: 'Vehicle wash, Interior cleaning, Full polish',
    parts: 'Car perfume',
    discount: 500,
  },
  {
    service_package_name: 'Tyre care',
    description: 'Every 10,000 km: tyres rotated, balanced and aligned.',
    services: 'Wheel alignment, Wheel balancing, Tyre rotation',
    parts: 'Wheel weight 8',
    discount: 150,
  },
  {
    service_package_name: 'Before a long journey',
    description: 'Fluids, brakes and battery checked, with a road test.',
    services: 'Full check-up, Road test',
    parts: 'Coolant, Brake fluid',
    discount: 0,
  },
  {
    service_package_name: 'Summer check',
    description: 'The air conditioning cools again, and the engine stays cool.',
    services: 'AC gas refill, Coolant flush',
    parts: 'Coolant 4',
    discount: 300,
  },
  {
    service_package_name: 'Yearly care for SUVs',
    description: 'General service with six litres of oil and both filters.',
    services: 'General service, Vehicle wash',
    parts: 'Engine oil 15W-40 6, Oil filter, Air filter',
    discount: 600,
    vehicle_class: 'SUV',
  },
  {
    service_package_name: 'Oil change',
    description: 'Four litres of oil, a new filter and a wash.',
    services: 'Oil change, Vehicle wash',
    parts: 'Engine oil 5W-30 4, Oil filter',
    discount: 250,
  },
  {
    service_package_name: 'Monsoon check',
    description: 'Until the end of the rains.',
    services: 'Full check-up, Vehicle wash',
    parts: 'Headlamp bulb 2',
    discount: 100,
    active: false,
  },
];
/** Work that other workshops did, with one item in each line. */
export const OUTSOURCED = [
  {
    external_workshop_name: 'Highway Motors',
    external_workshop_vat_no: '29AAACH7409R1ZW',
    item_list: 'Tyre repair\nWheel balancing',
    total: 850,
  },
  {
    external_workshop_name: 'City Body Works',
    external_workshop_vat_no: '29AABCC1234M1Z5',
    item_list: 'Dent removal\nPainting of the left door\nPolish',
    total: 7200.5,
  },
];
