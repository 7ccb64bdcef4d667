import type { PageTable } from '#core/pages/page-table';
import type { Country, Garage } from '#core/session/records';
import { GARAGE_OWNER } from '#core/session/roles';
import type { GarageProfileRequest } from '#backend/garages';

declare module '#core/pages/page-table' {
  interface PageParams {
    IntroPage: object;
    /** `asked` is the phone number to which a code was sent. */
    GlobalSigninPage: { asked?: { country: Country; number: string } };
    ChooseGaragePage: object;
    /** Edits the current garage, or registers one if there is none. */
    GlobalGarageRegisterPage: { email?: string; typed?: GarageProfileRequest };
    GlobalGarageDetailedInfoPage: { isEditTax?: boolean; typed?: Pick<Garage, 'is_tax_applicable' | 'tax_number' | 'group_tax_number'> };
    ExtraInformationPage: object;
  }
}
declare module '#core/session/session' {
  interface Stored {
    /** The next page of an unfinished registration. The user continues there after closing the app. */
    REGISTRATION_STEP: 'GlobalGarageDetailedInfoPage' | 'ExtraInformationPage';
  }
}

export const signinPages = {
  IntroPage: { path: 'intro', before: 'sign-in', load: () => import('./intro/intro.page') },
  GlobalSigninPage: { path: 'sign-in', before: 'sign-in', load: () => import('./global-signin/global-signin.page') },
  ChooseGaragePage: { path: 'choose-garage', before: 'garage', load: () => import('./choose-garage/choose-garage.page') },
  GlobalGarageRegisterPage: {
    path: 'register-garage',
    before: 'garage',
    load: () => import('./global-garage-register/global-garage-register.page'),
  },
  GlobalGarageDetailedInfoPage: {
    path: 'tax-set-up',
    roles: [GARAGE_OWNER],
    load: () => import('./global-garage-detailed-info/global-garage-detailed-info.page'),
  },
  ExtraInformationPage: { path: 'extra-information', load: () => import('./extra-information/extra-information.page') },
} satisfies Partial<PageTable>;
