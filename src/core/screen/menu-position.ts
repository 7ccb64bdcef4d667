import { isDesktop } from './device';

const MENU_WIDTH = 320;

/**
 * The position at which a sheet of actions opens as a menu: at the pressed button. Undefined on phones and tablets, where it opens as a
 * sheet.
 */
export function menuPosition(actions: number): Record<string, string> | undefined {
  const button = document.activeElement;
  if (!isDesktop() || !button || button === document.body) return undefined;
  const { bottom, left, right } = button.getBoundingClientRect();
  const height = 56 + 48 * actions;
  const top = Math.max(8, Math.min(bottom, innerHeight - height - 8));
  const start = document.dir === 'rtl' ? left : right - MENU_WIDTH;
  return { '--menu-top': `${top}px`, '--menu-left': `${Math.max(8, Math.min(start, innerWidth - MENU_WIDTH - 8))}px` };
}
