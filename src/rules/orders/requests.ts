// The customer's requests. An order stores them in one text, separated by commas.

/** A comma that separates two requests: not followed by a space, and not within a number. */
const SEPARATOR = /,(?!\s|(?<=\d,)\d{3}(?!\d))/;

export const storedRequests = (comments: string | undefined) =>
  (comments ?? '')
    .split(SEPARATOR)
    .map((request) => request.trim())
    .filter(Boolean);

/** Joins the requests, without empty ones. */
export function joinRequests(requests: readonly string[]): string {
  const nonEmpty = requests.map((request) => request.trim().split(SEPARATOR).join(', ').trim()).filter(Boolean);
  // a space keeps "Oil 5W-30" and "150 point check" from being read as one number
  return nonEmpty.map((request, index) => (SEPARATOR.test(`${request},${nonEmpty[index + 1] ?? ''}`) ? request : `${request} `)).join(',');
}
