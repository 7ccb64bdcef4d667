import dayjs from 'dayjs';
import utc from 'dayjs/plugin/utc';
import type { WorkLogGroup } from '#backend/technicians';
import { csv } from '#rules/files/csv';
import { hoursAndMinutes } from '#rules/labour/durations';

dayjs.extend(utc);

const TITLES = [
  'Start Time',
  'End Time',
  'Service Name',
  'Type',
  'Duration',
  'Count',
  'Comment',
  'Vehicle Name',
  'Registration Number',
  'Mechanic Name',
];

const written = (time: string | undefined, format: string) => (time ? dayjs.utc(time).format(format) : '');

/** Names of the ids that "4,7" holds; somebody unknown gives nothing. */
export const processTechnicianNamesByUserId = (ids: string | undefined, names: ReadonlyMap<number, string>) =>
  (ids ?? '')
    .split(',')
    .flatMap((id) => names.get(Number(id)) ?? [])
    .join(' ,');

/** The work on an order, for the spreadsheets that garages count hours in: columns, formats and closing lines are fixed by them. */
export const worklogCsv = (groups: readonly WorkLogGroup[], names: ReadonlyMap<number, string>) =>
  csv([
    TITLES,
    ...groups.map((group) => [
      written(group.start_time, 'MM DD YYYY:hh:mm:ss,A'),
      written(group.end_time, 'MM DD YYYY ,hh:mm:ss,A'),
      group.service_name ?? '',
      group.type,
      hoursAndMinutes(group.total_time),
      group.quantity ?? '',
      group.note ?? '',
      group.vehicle_name ?? '',
      group.reg_number ?? '',
      processTechnicianNamesByUserId(group.user_id, names),
    ]),
    [''],
    [''],
  ]);
