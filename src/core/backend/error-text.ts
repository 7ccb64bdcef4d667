import { text } from '#core/words/text';
import { t } from '#core/words/translation';

/** The body of an error response. */
interface ErrorBody {
  status?: unknown;
  message?: unknown;
  detail?: unknown;
  /** The message with placeholders for `names`, so that it can be translated. */
  sentence?: string;
  names?: Record<string, string | number>;
}

const SESSION_EXPIRED = text('Please log in');
const INACTIVE = text('This user is inactive! Please contact Velmora today');
const SIGNED_OUT = text('Your garage has signed this device out. Please sign in again.');
/** After these errors, nothing works until the user signs in again. */
export const SESSION_ENDS: readonly string[] = [SESSION_EXPIRED, INACTIVE, SIGNED_OUT];
/** For error responses without a message, which may come from a proxy. */
const REFUSALS: Partial<Record<number, string>> = {
  403: text('You have no access. Please ask your garage owner.'),
  413: text('This is too large to be stored. Please choose a smaller file.'),
  429: text('Too many requests at once. Please wait a moment and try again.'),
};
/** The server gave up because the request arrived too slowly. */
const TOO_SLOW = 408;

/** Returns the message for the user. `httpStatus` is used if the body doesn't contain a status. Without either, the connection is lost. */
export function errorText(body: unknown, httpStatus = 0): string {
  const { status: bodyStatus, message, detail, sentence, names } = (typeof body === 'object' && body ? body : {}) as ErrorBody;
  const status = Number(bodyStatus) || httpStatus;
  if (!status || status === TOO_SLOW) return text('Check your internet connection or please contact administrator.');
  if (status === 403 && message === 'Inactive User') return INACTIVE;
  if (status === 401 && message === 'Signed out by the garage') return SIGNED_OUT;
  if (status === 401) return message === 'OTP not matched' ? text('Invalid OTP, please enter a valid OTP') : SESSION_EXPIRED;
  if (status === 404 || status >= 500) return text('Something went wrong. Please contact administrator.');
  if (status === 412) return text('A colleague has changed this. What you typed is still here: check it before you save again.');
  if (sentence) return t(sentence, names);
  // a list contains the names of invalid members, which users don't know
  return (
    [message, detail].find((item): item is string => !!item && typeof item === 'string') ?? REFUSALS[status] ?? text('Something went wrong')
  );
}
