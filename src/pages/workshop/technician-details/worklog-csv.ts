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

const formatUtc = (time: string | undefined, format: string) => (time ? dayjs.utc(time).format(format) : '');

/** Returns the names for ids such as "4,7". Unknown ids are left out. */
export const processTechnicianNamesByUserId = (ids: string | undefined, names: ReadonlyMap<number, string>) =>
  (ids ?? '')
    .split(',')
    .flatMap((id) => names.get(Number(id)) ?? [])
    .join(' ,');

/**
 * The work on an order as a CSV file. Columns, formats and the empty lines at the end must stay, because the garages' spreadsheets rely on
 * them.
 */
export const worklogCsv = (groups: readonly WorkLogGroup[], names: ReadonlyMap<number, string>) =>
  csv([
    TITLES,
    ...groups.map((group) => [
      formatUtc(group.start_time, 'MM DD YYYY:hh:mm:ss,A'),
      formatUtc(group.end_time, 'MM DD YYYY ,hh:mm:ss,A'),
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
