import { text } from '#core/words/text';
import type { WorkStatus } from '#backend/value-types';

/** The tabs for assigned work. */
export const WORK_STATUSES: { value: WorkStatus; label: string }[] = [
  { value: 'ASSIGNED', label: text('Assigned') },
  { value: 'IN_PROGRESS', label: text('In progress') },
  { value: 'COMPLETED', label: text('Completed') },
];
