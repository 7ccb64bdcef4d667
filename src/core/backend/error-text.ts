import { text } from '#core/words/text';
import { t } from '#core/words/translation';

/** What the backend says of a request that failed. */
interface ErrorBody {
  status?: unknown;
  message?: unknown;
  detail?: unknown;
  /** The message with places for the names and figures in it: so it can be translated. */
  sentence?: string;
  names?: Record<string, string>;
}

const SESSION_EXPIRED = text('Please log in');
const INACTIVE = text('This user is inactive! Please contact Velmora today');
const SIGNED_OUT = text('Your garage has signed this device out. Please sign in again.');
/** After these nothing works any more until somebody signs in. */
export const SESSION_ENDS: readonly string[] = [SESSION_EXPIRED, INACTIVE, SIGNED_OUT];
/** What is said of a refusal that says nothing itself, as those of a server on the way. */
const REFUSALS: Partial<Record<number, string>> = {
  403: text('You have no access. Please ask your garage owner.'),
  413: text('This is too large to be stored. Please choose a smaller file.'),
  429: text('Too many requests at once. Please wait a moment and try again.'),
};
/** The request came so slowly that the backend gave it up. */
const TOO_SLOW = 408;

/** `answered`: the status of the answer, for a body that names none. Without either the connection is lost. */
export function errorText(body: unknown, answered = 0): string {
  const { status: own, message, detail, sentence, names } = (typeof body === 'object' && body ? body : {}) as ErrorBody;
  const status = Number(own) || answered;
  if (!status || status === TOO_SLOW) return text('Check your internet connection or please contact administrator.');
  if (status === 403 && message === 'Inactive User') return INACTIVE;
  if (status === 401 && message === 'Signed out by the garage') return SIGNED_OUT;
  if (status === 401) return message === 'OTP not matched' ? text('Invalid OTP, please enter a valid OTP') : SESSION_EXPIRED;
  if (status === 404 || status >= 500) return text('Something went wrong. Please contact administrator.');
  if (status === 412)
    return text('Somebody else has changed this meanwhile. What you typed is still here: look at it before you save once more.');
  if (sentence) return t(sentence, names);
  // a list of the members that are wrong is for programs
  return (
    [message, detail].find((item): item is string => !!item && typeof item === 'string') ?? REFUSALS[status] ?? text('Something went wrong')
  );
}
