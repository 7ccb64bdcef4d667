/** What a customer asked for: an order holds it in one text, with a comma after each request. One within a request has a blank behind it. */
export const storedRequests = (comments: string | undefined) => (comments ?? '').split(/,(?!\s)/).filter(Boolean);
