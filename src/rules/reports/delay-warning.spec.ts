/*
 * Checks that the delay warning appears only when the end date falls after the day three months
 * from the start, ignoring times.
 */
import { expect, it } from 'vitest';
import { getReportGenerateDelayWarning } from './delay-warning';

it.each([
  ['2024-01-01', '2024-04-01', false],
  ['2024-01-01', '2024-04-02', true],
  ['2024-01-01T00:00:00', '2024-04-01T23:59:59', false],
  ['2023-11-30', '2024-02-29', false],
  ['2023-11-30', '2024-03-01', true],
])('warns that a report from %s to %s takes long: %s', (from, to, warns) => expect(!!getReportGenerateDelayWarning(from, to)).toBe(warns));
