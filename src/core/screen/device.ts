import { signal } from '@angular/core';
import { t } from '#core/words/translation';
import { ignoreSecondTap } from './second-tap';

/** Desktop windows may be narrow, too. In a wide window, a sheet of actions opens as a menu at its button. */
export const isWide = () => matchMedia('(min-width: 768px)').matches;

export const isPhone = () => /iPhone|iPod|Android.*Mobile/i.test(navigator.userAgent);

/** Phones and tablets, which have a camera. */
export const isHandheld = () => isPhone() || matchMedia('(pointer: coarse)').matches;

/** Whether there is room for tables and menus, and a mouse that can hover. */
export const isDesktop = () => isWide() && !isHandheld();

/** The names that the statistics use. */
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

/** The URL of a window that the browser has blocked, which happens if the tap was too long ago. The root component offers to open it. */
export const blockedUrl = signal('');

/** Opens a window that can't access the app. Returns null if the browser blocks it. */
function newWindow(address = ''): Window | null {
  // eslint-disable-next-line no-restricted-properties -- this is the way that all others go
  const opened = window.open(address, '_blank');
  if (opened) opened.opener = null;
  return opened;
}

/** Returns whether the window has opened. The second tap of a double tap doesn't open another one. */
function openWindow(address: string, waiting?: Window): boolean {
  ignoreSecondTap();
  if (waiting && !waiting.closed) {
    // shown until the document is loaded, and afterwards if the browser saves the file instead of showing it
    waiting.document.body.textContent = t('Once the file is saved, you can close this window.');
    waiting.location.replace(address);
  }
  const isOpen = !!(waiting ?? newWindow(address));
  blockedUrl.set(isOpen ? '' : address);
  return isOpen;
}

/**
 * The only way to open links to other sites. URLs come from records, so only known schemes are allowed. Pictures in data URLs are saved as
 * files.
 */
export function openLink(address: string, waiting?: Window): void {
  // an empty response is read as an empty object, whose text would be a path in the app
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
  // the window has loaded the file by then; a blocked window may be opened much later
  if (openWindow(address, waiting)) setTimeout(() => URL.revokeObjectURL(address), 60_000);
}

/**
 * Safari and all browsers on iPhones open a window only during a tap. Other browsers allow it some seconds later, and would leave an empty
 * window behind if the file is saved.
 */
const blocksLateWindows = () => /AppleWebKit/.test(navigator.userAgent) && !/Chrom/.test(navigator.userAgent);

function openWaitingWindow(): Window | undefined {
  const opened = newWindow();
  if (!opened) return undefined;
  const { body } = opened.document;
  body.dir = 'auto';
  body.style.font = '5vmin system-ui';
  body.textContent = t('Loading...');
  return opened;
}

/**
 * Opens a URL or file that is still being requested. In browsers that open a window only during a tap, an empty window opens immediately,
 * and closes again if there is nothing to show. So call this before any `await`, and mark an action in a sheet as `immediate`.
 */
export async function openWhenLoaded(requested: Promise<string | Blob | undefined>): Promise<void> {
  const waiting = blocksLateWindows() ? openWaitingWindow() : undefined;
  try {
    const found = await requested;
    if (found instanceof Blob) openFile(found, waiting);
    else if (found) openLink(found, waiting);
    else waiting?.close();
  } catch (error) {
    waiting?.close();
    throw error;
  }
}

/** Saves a file that the app has created. */
export function saveFile(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  // Safari may ask first whether to download, and reads the file only then
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}

/** Closes the app if it runs in a phone's app shell. Does nothing in a browser. */
export const leaveApp = () => (navigator as { app?: { exitApp(): void } }).app?.exitApp();

/** Texts from the backend may contain line breaks that are already encoded as "%0A". These aren't encoded again. */
const encodeUnlessEncoded = (text: string) =>
  text.replace(/%[\dA-F]{2}|[^%]+|%/gi, (part) => (/^%.{2}$/.test(part) ? part : encodeURIComponent(part)));

/** A WhatsApp link for a number with country code. */
export const chatLink = (phone: string, text = '') =>
  `https://api.whatsapp.com/send?text=${encodeUnlessEncoded(text)}&phone=${phone.replace(/\D/g, '')}`;
