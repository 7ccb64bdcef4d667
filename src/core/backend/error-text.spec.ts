import { expect, it } from 'vitest';
import { errorText } from './error-text';

const offline = 'Check your internet connection or please contact administrator.';
const failed = 'Something went wrong. Please contact administrator.';

it.each([
  [{ status: 403, message: 'Inactive User' }, 'This user is inactive! Please contact Velmora today'],
  [{ status: 403 }, 'You have no access. Please ask your garage owner.'],
  [{ status: 403, message: 'Your plan has no reports' }, 'Your plan has no reports'],
  [{ status: 422, message: ['size must not be less than 0'], detail: 'The date is missing' }, 'The date is missing'],
  [{ status: 413 }, 'This is too large to be stored. Please choose a smaller file.'],
  [{ status: 429, message: ['limit'] }, 'Too many requests at once. Please wait a moment and try again.'],
  [{ status: 429, message: 'Try again in 10 minutes' }, 'Try again in 10 minutes'],
  [{ status: 408 }, offline],
  [{ status: 502, message: 'upstream connect error' }, failed],
  [{ status: 401, message: 'OTP not matched' }, 'Invalid OTP, please enter a valid OTP'],
  [{ status: 401, message: 'Unauthorized' }, 'Please log in'],
  [{ status: 401, message: 'Signed out by the garage' }, 'Your garage has signed this device out. Please sign in again.'],
  [{ status: 404 }, failed],
  [{ status: 412 }, 'A colleague has changed this. What you typed is still here: check it before you save again.'],
  [{ status: 400, message: 'Number is taken', detail: 'x' }, 'Number is taken'],
  [{ status: 400, message: '', detail: 'The date is missing' }, 'The date is missing'],
  [{ status: 400, message: 'Left: 2', sentence: 'Left: {{count}}', names: { count: '2' } }, 'Left: 2'],
  [{ status: 400 }, 'Something went wrong'],
  [undefined, offline],
  ['<html>', offline],
])('explains %j as "%s"', (body, text) => expect(errorText(body)).toBe(text));
