/**
 * Marks a new record before it is first sent, so that a repeated request finds it instead of making a second one.
 * The browser's own `randomUUID` is missing where the app is opened without https, as on a workshop's own network.
 */
export const newUuid = () => Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('');
