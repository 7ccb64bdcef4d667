/**
 * Creates an id for a new record before it is first sent, so that a repeated request doesn't create a second one. `crypto.randomUUID` is
 * missing if the app is opened without HTTPS, as in a workshop's own network.
 */
export const newUuid = () => Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('');
