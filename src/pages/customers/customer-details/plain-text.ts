/** A message as people read it: mails come with their markup, which must not run here. */
export const plainText = (message: string) =>
  /<[a-z!/]/i.test(message) ? new DOMParser().parseFromString(message, 'text/html').body.textContent.trim() : message;
