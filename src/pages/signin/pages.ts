import type { PageTable } from '#core/pages/page-table';
import type { Country, Garage } from '#core/session/records';
import { GARAGE_OWNER } from '#core/session/roles';
import type { GarageProfileRequest } from '#backend/garages';

declare module '#core/pages/page-table' {
  interface PageParams {
    IntroPage: object;
    /** `asked`: the number that a code is on its way to. */
    GlobalSigninPage: { asked?: { country: Country; number: string } };
    ChooseGaragePage: object;
    /** Edits the garage of the session; registers one when there is none. */
    GlobalGarageRegisterPage: { email?: string; typed?: GarageProfileRequest };
    GlobalGarageDetailedInfoPage: { isEditTax?: boolean; typed?: Pick<Garage, 'is_tax_applicable' | 'tax_number' | 'group_tax_number'> };
    ExtraInformationPage: object;
  }
}
declare module '#core/session/session' {
  interface Stored {
    /** What a new garage hasn't been asked yet: whoever closes the app meanwhile goes on there. */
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
