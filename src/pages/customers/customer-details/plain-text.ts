/** The text of a message. Emails contain HTML, which must not run here. */
export const plainText = (message: string) =>
  /<[a-z!/]/i.test(message) ? new DOMParser().parseFromString(message, 'text/html').body.textContent.trim() : message;
