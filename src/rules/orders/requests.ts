// What a customer asked for. An order holds it in one text, with a comma after each request.

/** A comma before a blank, or between the digits of a number, stands within a request. */
const BETWEEN = /,(?!\s|(?<=\d,)\d{3}(?!\d))/;

export const storedRequests = (comments: string | undefined) =>
  (comments ?? '')
    .split(BETWEEN)
    .map((request) => request.trim())
    .filter(Boolean);

/** Empty lines aren't sent. */
export function joinRequests(requests: readonly string[]): string {
  const said = requests.map((request) => request.trim().split(BETWEEN).join(', ').trim()).filter(Boolean);
  // a blank keeps "Oil 5W-30" and "150 point check" from looking like one number
  return said.map((request, index) => (BETWEEN.test(`${request},${said[index + 1] ?? ''}`) ? request : `${request} `)).join(',');
}
