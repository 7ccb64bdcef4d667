import type { OrderProperty } from '../../../backend/orders';

// Texts of an order that hold several things at once.

const SIGNATURE = 'SIGNATURE';

/** What the customer asked for, in one text. Empty lines aren't sent. */
export const joinRequests = (requests: readonly string[]) =>
  requests
    .map((request) => request.trim())
    .filter(Boolean)
    .join(',');

/** "1. Change the tyres" and so on, each on a line of its own. */
export const numberLines = (lines: readonly string[]) => lines.map((line, index) => `${index + 1}. ${line}\n`).join('');

export const numberedLines = (text: string) =>
  text
    .split('\n')
    .map((line) => line.replace(/^\d+\. /, '').trim())
    .filter(Boolean);

/** Later values replace earlier ones of the same key; what is empty goes. */
export const mergeFields = (...lists: readonly OrderProperty[][]): OrderProperty[] =>
  [...new Map(lists.flat().map(({ key, value }) => [key, value]))].filter(([, value]) => value).map(([key, value]) => ({ key, value }));

/** The signature is a picture, which nobody reads or types. */
export const isReadable = ({ key }: OrderProperty) => key !== SIGNATURE;
