/** The backend's answer to a request that failed. Its own status counts, not the one of the connection. */
export interface ErrorBody {
  status?: number;
  message?: string;
  detail?: string;
}

export const SESSION_EXPIRED = 'Please Login';

export function errorText(body: unknown): string {
  const { status, message, detail } = (typeof body === 'object' && body ? body : {}) as ErrorBody;
  if (status === 403 && message === 'Inactive User') return 'This User is Inactive! Please contact Velmora today';
  if (status === 401) return message === 'OTP not matched' ? 'Invalid OTP, please enter valid otp' : SESSION_EXPIRED;
  if (status === 500 || status === 404) return 'Something went wrong, Please contact Administrator.';
  if (status === 409) return 'Your first try was stored after all, as it was then. Look at it before you save once more.';
  if (status === 412)
    return 'Somebody else has changed this meanwhile. What you typed is still here: look at it before you save once more.';
  if (status === 400) return message || detail || 'Something went wrong';
  return 'Check your internet connection or Please contact Administrator.';
}
