/** Why customers come to the garage, and the work that follows. */
export interface Job {
  request: string;
  /** About how many of a hundred orders have this job. */
  share: number;
  /** Names of services and parts. "Coolant 3" means three of them. Items for the vehicle's model or make are preferred. */
  services?: string;
  parts?: string;
  /** The garage's recommendation for the next visit. */
  advice?: string;
  /** Damage that an insurer may pay for. */
  isDamage?: boolean;
}

export const JOBS: Job[] = [
  {
    request: 'General service due',
    share: 20,
    services: 'General service, Vehicle wash',
    parts: 'Engine oil 5W-30 4, Oil filter, Air filter',
    advice: 'Change the brake pads within 5,000 km',
  },
  {
    request: 'Oil change due',
    share: 13,
    services: 'Oil change',
    parts: 'Engine oil 15W-40 4, Oil filter',
    advice: 'Rotate the tyres at the next visit',
  },
  {
    request: 'Brakes make a noise',
    share: 11,
    services: 'Brake pad replacement, Road test',
    parts: 'Brake pads, Brake fluid, Brake cleaner',
  },
  { request: 'Brake pedal feels soft', share: 3, services: 'Brake overhaul', parts: 'Rear brake shoes, Brake fluid 2' },
  { request: 'AC not cooling', share: 7, services: 'AC gas refill', parts: 'Cabin filter' },
  {
    request: 'Steering pulls to the left',
    share: 7,
    services: 'Wheel alignment, Wheel balancing',
    parts: 'Wheel weight 4',
    advice: 'Rotate the tyres at the next visit',
  },
  { request: 'Vibration above 80 km/h', share: 5, services: 'Wheel balancing, Tyre rotation', parts: 'Wheel weight 6' },
  {
    request: 'Tyres are worn',
    share: 5,
    services: 'Wheel alignment, Wheel balancing',
    parts: 'Tyre 185/65 R15 2, Tubeless valve 2, Wheel weight 4',
  },
  { request: 'Puncture', share: 4, services: 'Puncture repair', parts: 'Tubeless valve' },
  {
    request: 'Battery goes flat overnight',
    share: 6,
    services: 'Battery replacement',
    parts: 'Battery 45Ah',
  },
  { request: 'Headlamp does not work', share: 3, services: 'Full check-up', parts: 'Headlamp bulb, Fuse' },
  {
    request: 'Engine light is on',
    share: 4,
    services: 'Engine scan',
    parts: 'Spark plug 4',
    advice: 'Have the battery tested before winter',
  },
  { request: 'Engine runs hot', share: 3, services: 'Coolant flush, Road test', parts: 'Coolant 4' },
  { request: 'Knocks over speed bumps', share: 3, services: 'Suspension repair', parts: 'Stabiliser link 2, Lower arm bush 2' },
  { request: 'Clutch slips', share: 1, services: 'Clutch overhaul', parts: 'Gear oil 2' },
  { request: 'Wash and clean inside', share: 3, services: 'Vehicle wash, Interior cleaning', parts: 'Car perfume' },
  { request: 'Scratch on the rear door', share: 4, services: 'Panel painting, Full polish', isDamage: true },
  {
    request: 'Dent in the front bumper',
    share: 3,
    services: 'Dent removal per panel, Panel painting',
    parts: 'Front bumper',
    isDamage: true,
  },
];

/** What customers buy over the counter. */
export const SALES = [
  'Engine oil 5W-30 4, Oil filter',
  'Headlamp bulb 2',
  'Floor mat, Car perfume',
  'Coolant 2',
  'Battery 45Ah',
  'Wiper blade 2',
];
