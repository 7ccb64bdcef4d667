import type { PageTable } from '#core/pages/page-table';
import type { GarageUser } from '#core/session/records';
import { GARAGE_OWNER } from '#core/session/roles';
import type { GarageUserForm } from './register-garage-user/garage-user-form';

declare module '#core/pages/page-table' {
  interface PageParams {
    /** The start page of the garage's settings. */
    MyGaragePage: object;
    MyGarageSettingsPage: object;
    PreferencesPage: object;
    MandatoryFieldsPage: object;
    OtherSettingsPage: object;
    GarageUsersPage: object;
    RegisterGarageUserPage: {
      mode: 'CREATE' | 'EDIT';
      garage_user?: GarageUser;
      /** What the user had typed when the browser unloaded the page. */
      typed?: Partial<GarageUserForm>;
    };
  }
}

export const adminPages = {
  MyGaragePage: { path: 'my-garage', back: 'MenuScreen', load: () => import('./my-garage/my-garage.page') },
  MyGarageSettingsPage: {
    path: 'my-garage-settings',
    roles: [GARAGE_OWNER],
    load: () => import('./my-garage-settings/my-garage-settings.page'),
  },
  PreferencesPage: { path: 'preferences', roles: [GARAGE_OWNER], load: () => import('./preferences/preferences.page') },
  MandatoryFieldsPage: { path: 'mandatory-fields', load: () => import('./mandatory-fields/mandatory-fields.page') },
  OtherSettingsPage: { path: 'other-settings', load: () => import('./other-settings/other-settings.page') },
  GarageUsersPage: { path: 'garage-users', roles: [GARAGE_OWNER], wide: true, load: () => import('./garage-users/garage-users.page') },
  RegisterGarageUserPage: {
    path: 'register-garage-user',
    roles: [GARAGE_OWNER],
    load: () => import('./register-garage-user/register-garage-user.page'),
  },
} satisfies Partial<PageTable>;
