import type { OrderProperty } from '#backend/orders';

// Texts of an order that contain several entries.

/** Each line is a request. */
export const requestsIn = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);

/** "1. Change the tyres" and so on, one entry per line. */
export const numberLines = (lines: readonly string[]) => lines.map((line, index) => `${index + 1}. ${line}\n`).join('');

export const numberedLines = (text: string) =>
  text
    .split('\n')
    .map((line) => line.replace(/^\d+\. /, '').trim())
    .filter(Boolean);

const isSignature = ({ key }: OrderProperty) => key === 'SIGNATURE';

/** The values of an order's custom fields, by name. */
export const fieldsOf = (properties: readonly OrderProperty[] = []): Record<string, string> =>
  Object.fromEntries(properties.filter((property) => !isSignature(property)).map(({ key, value }) => [key, value]));

/** The custom fields as they are stored, one property each, and the order's signature. */
export const propertiesOf = (fields: Record<string, string>, stored: readonly OrderProperty[] = []): OrderProperty[] => [
  ...stored.filter(isSignature),
  ...Object.entries(fields).flatMap(([key, value]) => (value ? { key, value } : [])),
];
