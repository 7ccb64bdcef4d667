import { text } from '#core/words/text';

// The values that are sent are the same in all languages, and don't change when a label is reworded.

export const BUSINESSES = [
  { label: text('Independent garage'), icon: 'garage' },
  { label: text('Multi-brand service centre'), icon: 'car' },
  { label: text('Mobile mechanic'), icon: 'van' },
  { label: text('Tyre and parts shop'), icon: 'tyre' },
];

export const VOLUMES = [
  { value: 'Less then 50 Vehicles/Month', label: text('Less than 50 vehicles/month') },
  { value: 'Between 50 to 150 Vehicles/Month', label: text('Between 50 and 150 vehicles/month') },
  { value: 'Between 150 to 300 Vehicles/Month', label: text('Between 150 and 300 vehicles/month') },
  { value: 'Above 300 Vehicles/Month', label: text('Above 300 vehicles/month') },
];

export const USES = [
  { value: 'Ease of business management', label: text('Ease of business management') },
  { value: 'Customer text/email notifications', label: text('Customer text/email notifications') },
  { value: 'Automated periodic service reminders', label: text('Automated periodic service reminders') },
  { value: 'Digital vehicle inspection', label: text('Digital vehicle inspection') },
  // the trailing space has always been sent
  { value: 'Digital appointment booking ', label: text('Digital appointment booking') },
];
