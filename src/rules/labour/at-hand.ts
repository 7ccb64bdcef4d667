import { windowStore } from '#core/session/window-store';

const KEY = 'vm.AT_HAND';

/**
 * Who gave the pass code at a device that several people share. The job board forgets it when it is shown again, so that the
 * browser's Forward doesn't open the work of somebody who has left; a reload on the way keeps it.
 */
export const atHand = {
  enter: (technician: number) => windowStore.setItem(KEY, String(technician)),
  leave: () => windowStore.removeItem(KEY),
  is: (technician: number) => windowStore.getItem(KEY) === String(technician),
};
