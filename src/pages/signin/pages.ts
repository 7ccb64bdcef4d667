import type { PageTable } from '../../app/core/page-table';
import { GARAGE_OWNER } from '../../app/core/roles';

declare module '../../app/core/page-table' {
  interface PageParams {
    IntroPage: object;
    GlobalSigninPage: object;
    ChooseGaragePage: { garage_ids: string[] };
    GlobalGarageRegisterPage: { email?: string; isEdit?: boolean };
    GlobalGarageDetailedInfoPage: { isEditTax?: boolean };
    ExtraInformationPage: object;
  }
}

export const signinPages = {
  IntroPage: { path: 'intro', open: true, load: () => import('./intro/intro.page') },
  GlobalSigninPage: { path: 'sign-in', open: true, load: () => import('./global-signin/global-signin.page') },
  ChooseGaragePage: { path: 'choose-garage' },
  GlobalGarageRegisterPage: { path: 'register-garage' },
  GlobalGarageDetailedInfoPage: { path: 'tax-set-up', roles: [GARAGE_OWNER] },
  ExtraInformationPage: { path: 'extra-information' },
} satisfies Partial<PageTable>;
