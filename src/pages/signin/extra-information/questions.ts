import { text } from '#core/words/text';

// The texts are also what is sent, whatever the language.

export const BUSINESSES = [
  { label: text('Independent garage'), icon: 'garage' },
  { label: text('Multi-brand service centre'), icon: 'car' },
  { label: text('Mobile mechanic'), icon: 'van' },
  { label: text('Tyre and parts shop'), icon: 'tyre' },
];

export const VOLUMES = [
  text('Less then 50 Vehicles/Month'),
  text('Between 50 to 150 Vehicles/Month'),
  text('Between 150 to 300 Vehicles/Month'),
  text('Above 300 Vehicles/Month'),
];

export const USES = [
  text('Ease of business management'),
  text('Customer text/email notifications'),
  text('Automated periodic service reminders'),
  text('Digital vehicle inspection'),
  text('Digital appointment booking '),
];
