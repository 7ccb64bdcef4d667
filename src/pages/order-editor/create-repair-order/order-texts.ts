import type { OrderProperty } from '#backend/orders';

// Texts of an order that hold several things at once.

/** Each line of what was written down at once is a request of its own. */
export const requestsIn = (text: string) =>
  text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);

/** "1. Change the tyres" and so on, each on a line of its own. */
export const numberLines = (lines: readonly string[]) => lines.map((line, index) => `${index + 1}. ${line}\n`).join('');

export const numberedLines = (text: string) =>
  text
    .split('\n')
    .map((line) => line.replace(/^\d+\. /, '').trim())
    .filter(Boolean);

const isSignature = ({ key }: OrderProperty) => key === 'SIGNATURE';

/** What was typed into an order's further fields, by their names. */
export const fieldsOf = (properties: readonly OrderProperty[] = []): Record<string, string> =>
  Object.fromEntries(properties.filter((property) => !isSignature(property)).map(({ key, value }) => [key, value]));

/** The fields as they are stored, one property each, beside the signature that was given for the order. */
export const propertiesOf = (fields: Record<string, string>, stored: readonly OrderProperty[] = []): OrderProperty[] => [
  ...stored.filter(isSignature),
  ...Object.entries(fields).flatMap(([key, value]) => (value ? { key, value } : [])),
];
