import type { ActivityLog } from '#backend/technicians';
import { keyOf, keyOfLog, type WorkChoice } from '../work-choice';

/** What a technician works on now, and what is chosen to follow. */
export interface Work {
  running?: ActivityLog;
  chosen?: WorkChoice;
}

export type Step = 'IDLE' | 'IDLE_WITH_PART' | 'AT_WORK' | 'ABOUT_TO_SWITCH';

export function stepOf({ running, chosen }: Work): Step {
  if (running) return chosen ? 'ABOUT_TO_SWITCH' : 'AT_WORK';
  return chosen?.selectedType === 'PART' ? 'IDLE_WITH_PART' : 'IDLE';
}

/** Who chooses what runs already has nothing to switch to. */
const settled = ({ running, chosen }: Work): Work =>
  running && chosen && keyOf(chosen) === keyOfLog(running) ? { running } : { running, chosen };

export const choose = ({ running }: Work, chosen: WorkChoice): Work => settled({ running, chosen });

/** Nothing is chosen any more: the user has dropped it, or it is done. */
export const drop = ({ running }: Work): Work => ({ running });

/** The backend says what runs. What is chosen stays, unless it is what runs. */
export const nowRuns = ({ chosen }: Work, running: ActivityLog | undefined): Work => settled({ running, chosen });

/** Whole orders that a technician only helped with, and work on none, have nothing to finish. */
export const canFinish = ({ running }: Work) => !!running && running.type !== 'GENERAL' && running.log_type === 'ASSIGNED';

export const isGeneral = ({ running, chosen }: Work) => (chosen?.selectedType ?? running?.type) === 'GENERAL';
