import { isDesktop } from './device';

const MENU_WIDTH = 320;

/** Where there is room, a sheet of actions opens as a menu at the button that was pressed. */
export function atButton(actions: number): Record<string, string> | undefined {
  const button = document.activeElement;
  if (!isDesktop() || !button || button === document.body) return undefined;
  const { bottom, left, right } = button.getBoundingClientRect();
  const height = 56 + 48 * actions;
  const top = Math.max(8, Math.min(bottom, innerHeight - height - 8));
  const start = document.dir === 'rtl' ? left : right - MENU_WIDTH;
  return { '--menu-top': `${top}px`, '--menu-left': `${Math.max(8, Math.min(start, innerWidth - MENU_WIDTH - 8))}px` };
}
