/**
 * The English texts that aren't their own keys, of what people see before they sign in or without a connection: they can't wait for
 * `en.json`, which has the others.
 */
export const FIRST_TEXTS: Record<string, string> = {
  'Access denied please contact your Garage owner': 'Access denied, please contact your garage owner',
  Arabic: 'العربية',
  'Are you sure, you want to logout?': 'Are you sure you want to log out?',
  'Be rest assured, your number will be used only for account activation purpose.':
    'Rest assured, your number will be used only for account activation purposes.',
  'Check your internet connection or Please contact Administrator.': 'Check your internet connection or please contact administrator.',
  'Enter your mobile number,we will send you OTP to verify later': 'Enter your mobile number, we will send you an OTP to verify later',
  'Invalid OTP, please enter valid otp': 'Invalid OTP, please enter a valid OTP',
  'Mobile number is required for account verification purpose and to provide a personalised experience to your clients. Be rest assured your number is safe with us.':
    'Mobile number is required for account verification purposes and to provide a personalised experience to your clients. Rest assured, your number is safe with us.',
  'Please Login': 'Please log in',
  'Please Select Country': 'Please select country',
  'Please check your Email if not received': 'Please check your email if not received',
  'Something went wrong, Please contact Administrator.': 'Something went wrong, please contact administrator.',
  Spanish: 'Español',
  'This User is Inactive! Please contact Velmora today': 'This user is inactive! Please contact Velmora today',
  'Unregistered user, Please do signup first': 'Unregistered user, please sign up first',
  "You don't have access for login , Please login through  HO admin. ": "You don't have access for login, please log in through HO admin.",
  retry: 'Retry',
};
