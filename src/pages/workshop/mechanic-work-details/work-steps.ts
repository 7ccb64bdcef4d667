import type { ActivityLog } from '#backend/technicians';
import { keyOf, keyOfLog, type WorkChoice } from '../work-choice';

/** The running work of a technician, and the work that is chosen to follow. */
export interface Work {
  running?: ActivityLog;
  chosen?: WorkChoice;
}

export type Step = 'IDLE' | 'IDLE_WITH_PART' | 'AT_WORK' | 'ABOUT_TO_SWITCH';

export function stepOf({ running, chosen }: Work): Step {
  if (running) return chosen ? 'ABOUT_TO_SWITCH' : 'AT_WORK';
  return chosen?.selectedType === 'PART' ? 'IDLE_WITH_PART' : 'IDLE';
}

/** Removes the choice if that work is already running. */
const dropIfRunning = ({ running, chosen }: Work): Work =>
  running && chosen && keyOf(chosen) === keyOfLog(running) ? { running } : { running, chosen };

export const choose = ({ running }: Work, chosen: WorkChoice): Work => dropIfRunning({ running, chosen });

/** Removes the choice, because the user has cancelled it or it is done. */
export const drop = ({ running }: Work): Work => ({ running });

/** Sets the running work, as loaded from the backend. The choice stays, unless it is now running. */
export const withRunning = ({ chosen }: Work, running: ActivityLog | undefined): Work => dropIfRunning({ running, chosen });

/** General service, and orders that weren't assigned to the technician, can't be marked as finished. */
export const canFinish = ({ running }: Work) => !!running && running.type !== 'GENERAL' && running.log_type === 'ASSIGNED';

export const isGeneral = ({ running, chosen }: Work) => (chosen?.selectedType ?? running?.type) === 'GENERAL';
