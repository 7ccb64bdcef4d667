import { expect, it } from 'vitest';
import { shortTime } from '#core/words/day-forms';
import { uploadTime } from './upload-time';

it.each([
  ['https://files.example/GARAGE_LOGO/7_1600000000000.jpg?size=2', 'UTC', '13 Sep 12:26'],
  ['7_1600000000000_front.jpg', 'Asia/Kolkata', '13 Sep 17:56'],
])('reads the time of %s in %s', (link, zone, shown) => expect(shortTime(uploadTime(link)!, zone)).toBe(shown));

it.each(['front.jpg', 'a_b_1600000000000.jpg', 'data:image/png;base64,iVBORw0KGgo='])('finds no time in %s', (link) =>
  expect(uploadTime(link)).toBeUndefined(),
);
