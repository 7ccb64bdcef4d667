import { signal } from '@angular/core';
import { t } from '#core/words/translation';
import { ignoreSecondTap } from './second-tap';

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

/** What stands in it can't reach the app. None when the browser holds it back. */
function newWindow(address = ''): Window | null {
  // eslint-disable-next-line no-restricted-properties -- this is the way that all others go
  const opened = window.open(address, '_blank');
  if (opened) opened.opener = null;
  return opened;
}

/** Tells whether it opened. The second tap of a double opens no other one. */
function openWindow(address: string, waiting?: Window): boolean {
  ignoreSecondTap();
  if (waiting && !waiting.closed) {
    // seen until the document is there, and for good when the browser saves the file in place of showing it
    waiting.document.body.textContent = t('Once the file is saved, you can close this window.');
    waiting.location.replace(address);
  }
  const isOpen = !!(waiting ?? newWindow(address));
  heldBack.set(isOpen ? '' : address);
  return isOpen;
}

/** The one way out of the app. Addresses come from records, so only known schemes are followed. A picture held as data is saved. */
export function openLink(address: string, waiting?: Window): void {
  // an answer without a body is read as an empty record, which would lead to the app itself
  const scheme = typeof address === 'string' ? schemeOf(address) : '';
  if (scheme.startsWith('http')) return void openWindow(address, waiting);
  waiting?.close();
  const isPicture = /^data:image\//i.test(address);
  if (!isPicture && !SCHEMES.includes(scheme)) return;
  const link = document.createElement('a');
  if (isPicture) link.download = 'picture';
  link.href = address;
  link.click();
}

function openFile(file: Blob, waiting?: Window): void {
  const address = URL.createObjectURL(file);
  // the window has read it by then; one that was held back may open much later
  if (openWindow(address, waiting)) setTimeout(() => URL.revokeObjectURL(address), 60_000);
}

/**
 * Safari and all browsers of an iPhone open a window only within a press. The others do it seconds later, too, and would keep an empty one
 * when its file is saved.
 */
const opensOnlyAtOnce = () => /AppleWebKit/.test(navigator.userAgent) && !/Chrom/.test(navigator.userAgent);

/** Shows that something comes. */
function waitingWindow(): Window | undefined {
  const opened = newWindow();
  if (!opened) return undefined;
  const { body } = opened.document;
  body.dir = 'auto';
  body.style.font = '5vmin system-ui';
  body.textContent = t('Loading...');
  return opened;
}

/**
 * Opens an address or a file that is still asked for. Where only a press opens a window, an empty one waits for the answer and goes if none
 * comes. So nothing may be awaited before this is called, and an entry of a menu that leads here is `atOnce`.
 */
export async function openAnswer(requested: Promise<string | Blob | undefined>): Promise<void> {
  const waiting = opensOnlyAtOnce() ? waitingWindow() : undefined;
  try {
    const answer = await requested;
    if (answer instanceof Blob) openFile(answer, waiting);
    else if (answer) openLink(answer, waiting);
    else waiting?.close();
  } catch (error) {
    waiting?.close();
    throw error;
  }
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
