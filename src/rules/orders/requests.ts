// What a customer asked for. An order holds it in one text, with a comma after each request.

/** A comma before a blank, or between the digits of a number, stands within a request. */
const BETWEEN = /,(?!\s|(?<=\d,)\d{3}(?!\d))/;

export const storedRequests = (comments: string | undefined) => (comments ?? '').split(BETWEEN).filter(Boolean);

/** Empty lines aren't sent. */
export const joinRequests = (requests: readonly string[]) =>
  requests
    .map((request) => request.trim().split(BETWEEN).join(', ').trim())
    .filter(Boolean)
    .join(',');
