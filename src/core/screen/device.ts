import { signal } from '@angular/core';

/** Desktop windows may be narrow, too. In a wide one, what a phone shows as a sheet opens at its button. */
export const isWide = () => matchMedia('(min-width: 768px)').matches;

export const isPhone = () => /iPhone|iPod|Android.*Mobile/i.test(navigator.userAgent);

/** Phones and tablets: what has a camera at hand. */
export const isHandheld = () => isPhone() || matchMedia('(pointer: coarse)').matches;

/** Has room for tables and menus, and a pointer that hovers. */
export const isDesktop = () => isWide() && !isHandheld();

/** By the names that statistics know. */
export function platformName(): 'iOS' | 'Android' | 'WebPortal' {
  if (/iPhone|iPad|iPod/.test(navigator.userAgent)) return 'iOS';
  return navigator.userAgent.includes('Android') ? 'Android' : 'WebPortal';
}

const SCHEMES = ['https:', 'http:', 'tel:', 'sms:', 'mailto:'];

function schemeOf(address: string): string {
  try {
    return new URL(address, location.href).protocol;
  } catch {
    return '';
  }
}

/** The address of a window that the browser held back, as it does when a press was too long ago. The root component offers it. */
export const heldBack = signal('');

/** Tells whether it opened. What stands in it can't reach the app. */
function openWindow(address: string): boolean {
  // eslint-disable-next-line no-restricted-properties -- this is the way that all others go
  const opened = window.open(address, '_blank');
  if (opened) opened.opener = null;
  heldBack.set(opened ? '' : address);
  return !!opened;
}

/** The one way out of the app. Addresses come from records, so only known schemes are followed. A picture held as data is saved. */
export function openLink(address: string): void {
  const scheme = schemeOf(address);
  const isPicture = /^data:image\//i.test(address);
  if (!isPicture && !SCHEMES.includes(scheme)) return;
  if (scheme.startsWith('http')) return void openWindow(address);
  const link = document.createElement('a');
  if (isPicture) link.download = 'picture';
  link.href = address;
  link.click();
}

/** A file that the app has in hand, in a window of its own. */
export function openFile(file: Blob): void {
  const address = URL.createObjectURL(file);
  // the window has read it by then; one that was held back may open much later
  if (openWindow(address)) setTimeout(() => URL.revokeObjectURL(address), 60_000);
}

/** A file that the app has made, for the user to keep. */
export function saveFile(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  // Safari reads it late: it may ask first whether to download
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}

/** The shell of a phone app can close it; a browser window stays. */
export const leaveApp = () => (navigator as { app?: { exitApp(): void } }).app?.exitApp();

/** Texts of the backend may hold line breaks that are encoded already: these stay. */
const encodeRest = (text: string) =>
  text.replace(/%[\dA-F]{2}|[^%]+|%/gi, (part) => (/^%.{2}$/.test(part) ? part : encodeURIComponent(part)));

/** Click-to-chat with a number in international form. */
export const chatLink = (phone: string, text = '') =>
  `https://api.whatsapp.com/send?text=${encodeRest(text)}&phone=${phone.replace(/\D/g, '')}`;
