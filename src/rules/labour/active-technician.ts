import { windowStore } from '#core/session/window-store';

const KEY = 'vm.AT_HAND';

/**
 * The technician who has entered their pass code on a shared device. The job board clears it when it is shown again. So the browser's
 * Forward button can't open the work of a technician who has left the device, but a reload keeps it.
 */
export const activeTechnician = {
  enter: (technician: number) => windowStore.setItem(KEY, String(technician)),
  leave: () => windowStore.removeItem(KEY),
  is: (technician: number) => windowStore.getItem(KEY) === String(technician),
};
