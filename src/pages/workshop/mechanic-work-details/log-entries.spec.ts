import { expect, it } from 'vitest';
import type { ActivityLog, TechnicianAssignment } from '#backend/technicians';
import { clockIn, clockOut, type Entry, switchTo } from './log-entries';

const order: TechnicianAssignment = { order_id: 7, external_order_id: '10482', created_at: '2026-01-05T06:00:00' };
const service = { service_id: 4, service_name: 'General', allocated_hours: 2, assigned_to: [3] };
const entry: Entry = { garage_id: 1, user_id: 3, user_name: 'Suresh', note: '', now: '2026-01-05T12:00:00' };
const started = { garage_id: 1, user_id: 3, user_name: 'Suresh', note: '', start_time: entry.now, end_time: null };
const running = { is_active: true, log_out: false };

it('logs the type of the started work, even if a service is called "General"', () => {
  expect(clockIn({ selectedType: 'SERVICE', order, service }, entry)).toEqual({
    ...started,
    ...running,
    type: 'SERVICE',
    order_id: 7,
    item_id: 4,
    hours: 2,
  });
  expect(clockIn({ selectedType: 'GENERAL' }, entry)).toEqual({ ...started, ...running, type: 'GENERAL' });
  expect(switchTo({ selectedType: 'ORDER', order, orderType: 'UNASSIGNED' }, true, entry)).toEqual({
    ...started,
    ...running,
    type: 'ORDER',
    order_id: 7,
    item_id: null,
    log_type: 'UNASSIGNED',
    is_completed: true,
  });
});

it.each([
  ['', 'Hose is new'],
  ['Hose and clamp', 'Hose and clamp'],
])('with the comment "%s", ends the work and stores "%s"', (note, stored) => {
  const log: ActivityLog = { ...started, id: 5, type: 'GENERAL', note: 'Hose is new', end_time: undefined };
  expect(clockOut(log, false, { ...entry, note })).toEqual({
    garage_id: 1,
    user_id: 3,
    user_name: 'Suresh',
    note: stored,
    is_completed: false,
    is_active: false,
    log_out: true,
    end_time: entry.now,
  });
});
