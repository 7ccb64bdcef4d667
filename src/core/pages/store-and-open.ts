import { inject } from '@angular/core';
import { userAction, type UserAction } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { UtilService } from '#core/messages/util';
import { NavigationService } from './navigation';
import type { PageKey } from './page-table';

type OpenPage = () => Promise<unknown>;

/**
 * The action of a button that saves a form and then opens the page `next`. Loads that page's code before saving. Otherwise, if the
 * connection was lost in between, the form would stay open as if nothing had been saved. If opening fails nevertheless, the next tap only
 * opens the page and doesn't save again.
 *
 * `store` saves and returns a function that opens the page, or nothing if the input must be corrected. `next` is undefined if the form
 * returns to the page below. Must be called in an injection context.
 */
export function storeAndOpen(next: PageKey | undefined, store: () => Promise<unknown>): UserAction<[]> {
  const loader = inject(LoaderService);
  const navigation = inject(NavigationService);
  const util = inject(UtilService);
  let open: OpenPage | undefined;
  return userAction(async () => {
    if (open) void util.presentToast('This is already saved', 'done');
    else {
      if (next) await loader.during(navigation.fetch(next));
      const openPage = await store();
      if (typeof openPage !== 'function') return;
      open = openPage as OpenPage;
    }
    await open();
    // if the user returns to the form, it can be saved again; a form that returns to the page below is finished, even if it stays open
    // until there is a connection
    if (next) open = undefined;
  });
}
