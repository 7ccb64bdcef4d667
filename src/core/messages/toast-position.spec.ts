/*
 * Checks where `toastBottom` puts the end of the next toast, given only numbers for the layout. A
 * row's values replace the defaults, and `undefined` means the edge of the screen.
 */
import { expect, it } from 'vitest';
import { toastBottom, type ScreenLayout } from './toast-position';

const tabs = { top: 788, bottom: 844, isTabBar: true };
const buttons = { top: 732, bottom: 788.4, isTabBar: false };
/**
 * Covers the same range as `tabs`, but since `isTabBar` is false, no second footer is looked up
 * above it.
 */
const buttonsAlone = { top: 788, bottom: 844, isTabBar: false };

// The last footer that ends at 844 wins, hence 788 and not 700 for two pages. In the row with
// height 130, the field overlaps the range from 50 to 130, but its top of 60 isn't above 80, so
// the toast stays at the edge.
it.each<[string, Partial<ScreenLayout>, number | undefined]>([
  ['the edge of the screen', {}, undefined],
  ['the tabs', { footers: [tabs] }, 788],
  ["a page's own buttons above the tabs", { footers: [buttons, tabs] }, 732],
  ['the buttons of the latest page, not those of a page below', { footers: [{ ...buttonsAlone, top: 700 }, buttonsAlone] }, 788],
  [
    'the edge, ignoring a small dialog and one that is closing',
    {
      footers: [
        { ...buttons, bottom: 600 },
        { ...tabs, bottom: 900 },
      ],
    },
    undefined,
  ],
  ['a toast that is already shown', { footers: [tabs], toasts: [{ top: 730, bottom: 780 }] }, 730],
  [
    'the latest of several toasts',
    {
      toasts: [
        { top: 786, bottom: 836 },
        { top: 728, bottom: 778 },
      ],
    },
    728,
  ],
  ['the foot, below a toast that is higher up', { footers: [tabs], toasts: [{ top: 300, bottom: 350 }] }, 788],
  ['the focused field', { footers: [tabs], field: { top: 720, bottom: 776 } }, 720],
  ['the foot, when the field is far above', { footers: [tabs], field: { top: 600, bottom: 656 } }, 788],
  ['the foot, when there is no room above the field', { height: 130, field: { top: 60, bottom: 116 } }, undefined],
])('shows a toast above %s', (_, around, line) => expect(toastBottom({ height: 844, footers: [], toasts: [], ...around })).toBe(line));
