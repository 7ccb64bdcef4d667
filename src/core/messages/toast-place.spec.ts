/*
 * Checks the line that `toastLine` picks, with plain numbers instead of rendered elements. Each
 * row overrides parts of an empty screen 844 px high.
 */
import { expect, it } from 'vitest';
import { toastLine, type Surroundings } from './toast-place';

const tabs = { top: 788, bottom: 844, isTabBar: true };
/**
 * The fraction exercises the rounding: 788.4 becomes 788, the top of `tabs`, so these buttons
 * count as standing on them.
 */
const buttons = { top: 732, bottom: 788.4, isTabBar: false };
const buttonsAlone = { top: 788, bottom: 844, isTabBar: false };

// With the foot at 788, a message counts if it ends below 748. A field is in the way if it
// overlaps 708 to 788, as 720 to 776 does and 600 to 656 doesn't.
it.each<[string, Partial<Surroundings>, number | undefined]>([
  ['the edge of the screen', {}, undefined],
  ['the tabs', { feet: [tabs] }, 788],
  ["a page's own buttons, which stand on the tabs", { feet: [buttons, tabs] }, 732],
  ['the buttons of the latest page, not of one beneath', { feet: [{ ...buttonsAlone, top: 700 }, buttonsAlone] }, 788],
  [
    'the edge, past a small dialog in the middle and one that closes',
    {
      feet: [
        { ...buttons, bottom: 600 },
        { ...tabs, bottom: 900 },
      ],
    },
    undefined,
  ],
  ['a message that stands there', { feet: [tabs], toasts: [{ top: 730, bottom: 780 }] }, 730],
  [
    'the latest of several messages',
    {
      toasts: [
        { top: 786, bottom: 836 },
        { top: 728, bottom: 778 },
      ],
    },
    728,
  ],
  ['the foot, below a message that was put higher', { feet: [tabs], toasts: [{ top: 300, bottom: 350 }] }, 788],
  ['the field where somebody types', { feet: [tabs], field: { top: 720, bottom: 776 } }, 720],
  ['the foot, when the field is far above', { feet: [tabs], field: { top: 600, bottom: 656 } }, 788],
  ['the foot, when above the field is no room', { height: 130, field: { top: 60, bottom: 116 } }, undefined],
])('stands on %s', (_, around, line) => expect(toastLine({ height: 844, feet: [], toasts: [], ...around })).toBe(line));
