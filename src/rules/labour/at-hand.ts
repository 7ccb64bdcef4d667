const KEY = 'vm.AT_HAND';

/**
 * Who gave the pass code at a device that several people share. The job board forgets it when it is shown again, so that the
 * browser's Forward doesn't open the work of somebody who has left; a reload on the way keeps it.
 */
export const atHand = {
  enter: (technician: number) => sessionStorage.setItem(KEY, String(technician)),
  leave: () => sessionStorage.removeItem(KEY),
  is: (technician: number) => sessionStorage.getItem(KEY) === String(technician),
};
