import { text } from '#core/words/text';

// The texts are also what is sent, whatever the language.

export const BUSINESSES = [
  { label: text('Independent garage'), icon: 'garage' },
  { label: text('Multi-brand service centre'), icon: 'car' },
  { label: text('Mobile mechanic'), icon: 'van' },
  { label: text('Tyre and parts shop'), icon: 'tyre' },
];

export const VOLUMES = [
  text('Less than 50 vehicles/month'),
  text('Between 50 and 150 vehicles/month'),
  text('Between 150 and 300 vehicles/month'),
  text('Above 300 vehicles/month'),
];

export const USES = [
  text('Ease of business management'),
  text('Customer text/email notifications'),
  text('Automated periodic service reminders'),
  text('Digital vehicle inspection'),
  text('Digital appointment booking'),
];
