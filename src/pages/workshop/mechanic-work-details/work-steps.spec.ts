import { expect, it } from 'vitest';
import type { ActivityLog, PartAssignment, ServiceAssignment, TechnicianAssignment } from '#backend/technicians';
import type { WorkChoice } from '../work-choice';
import { canFinish, choose, drop, isGeneral, withRunning, type Step, stepOf, type Work } from './work-steps';

const order: TechnicianAssignment = { order_id: 7, external_order_id: '10482', created_at: '2026-01-05T06:00:00' };
const service: ServiceAssignment = { service_id: 1, service_name: 'General', assigned_to: [3] };
const part: PartAssignment = { part_id: 1, part_name: 'Oil filter', quantity: 2, assigned_to: [3] };
const choices = {
  service: { selectedType: 'SERVICE', order, service },
  part: { selectedType: 'PART', order, part },
  order: { selectedType: 'ORDER', order },
  general: { selectedType: 'GENERAL' },
} satisfies Record<string, WorkChoice>;

const log: ActivityLog = { id: 5, garage_id: 1, user_id: 3, type: 'SERVICE', log_type: 'ASSIGNED', start_time: '2026-01-05T06:00:00' };
const onService = { ...log, order_id: 7, service_id: 1 };
const onOrder: ActivityLog = { ...log, type: 'ORDER', order_id: 7 };
const general: ActivityLog = { ...log, type: 'GENERAL' };

const atWork: Work = { running: onService };
const switching: Work = { running: onService, chosen: choices.order };

it.each<[string, Work, Step]>([
  ['a job is chosen', choose({}, choices.service), 'IDLE'],
  ['a part is chosen', choose({}, choices.part), 'IDLE_WITH_PART'],
  ['a job replaces a part', choose({ chosen: choices.part }, choices.order), 'IDLE'],
  ['the part is used', drop({ chosen: choices.part }), 'IDLE'],
  ['the clock starts', withRunning({ chosen: choices.service }, onService), 'AT_WORK'],
  ['the clock was started elsewhere, for other work', withRunning({ chosen: choices.order }, onService), 'ABOUT_TO_SWITCH'],
  ['the running work is chosen again', choose(atWork, choices.service), 'AT_WORK'],
  ['the whole order of the running service is chosen', choose(atWork, choices.order), 'ABOUT_TO_SWITCH'],
  ['a part with the id of the running service is chosen', choose(atWork, choices.part), 'ABOUT_TO_SWITCH'],
  ['a service called "General" is chosen after general work', choose({ running: general }, choices.service), 'ABOUT_TO_SWITCH'],
  ['the switch is cancelled', drop(switching), 'AT_WORK'],
  ['the switch has succeeded', withRunning(switching, onOrder), 'AT_WORK'],
  ['the clock stops', withRunning(atWork, undefined), 'IDLE'],
  ['the clock was stopped elsewhere while a part was chosen', withRunning(choose(atWork, choices.part), undefined), 'IDLE_WITH_PART'],
])('determines the step when %s', (_, work, step) => expect(stepOf(work)).toBe(step));

it.each<[Work, boolean, boolean]>([
  [{ running: onService }, true, false],
  [{ running: onService, chosen: choices.general }, true, true],
  [{ running: general }, false, true],
  [{ running: { ...onOrder, log_type: 'UNASSIGNED' } }, false, false],
  [{ chosen: choices.service }, false, false],
])('determines whether work can be finished, and whether it needs a comment (%#)', (work, finish, comment) =>
  expect([canFinish(work), isGeneral(work)]).toEqual([finish, comment]),
);
