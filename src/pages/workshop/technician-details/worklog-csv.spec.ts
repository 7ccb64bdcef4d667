import { expect, it } from 'vitest';
import { worklogCsv } from './worklog-csv';

it('writes the work on an order in the format that the garages’ spreadsheets expect', () => {
  const names = new Map([
    [4, 'Suresh Gowda'],
    [7, 'Prakash Naik'],
  ]);
  const table = worklogCsv(
    [
      {
        service_id: 1,
        service_name: 'Polish 17" rims',
        type: 'SERVICE',
        total_time: 65,
        quantity: 2,
        user_id: '4,99,7',
        start_time: '2025-12-23T13:05:09',
        end_time: '2025-12-23T14:10:09',
        vehicle_name: 'Tata Nexon',
        reg_number: 'KA01AB1234',
      },
      { service_id: 2, service_name: 'Wash', type: 'SERVICE', total_time: 1500, user_id: '' },
    ],
    names,
  );
  expect(table.split('\r\n')).toEqual([
    '\uFEFF"Start Time","End Time","Service Name","Type","Duration","Count","Comment","Vehicle Name","Registration Number","Mechanic Name"',
    '"12 23 2025:01:05:09,PM","12 23 2025 ,02:10:09,PM","Polish 17"" rims","SERVICE","01:05",2,"","Tata Nexon","KA01AB1234","Suresh Gowda ,Prakash Naik"',
    '"","","Wash","SERVICE","25:00","","","","",""',
    '""',
    '""',
    '',
  ]);
});
