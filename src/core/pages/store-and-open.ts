import { inject } from '@angular/core';
import { guard, type Guarded } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { UtilService } from '#core/messages/util';
import { NavigationService } from './navigation';
import type { PageKey } from './page-table';

type Way = () => Promise<unknown>;

/**
 * The button of a form that stores something and then opens another page. That page's code is fetched first: if the connection were lost in
 * between, the form would stand there as if nothing had been stored. Where the page can't be opened after all, the button only leads on.
 * `store` gives the way to the page once all is stored, and nothing while something has to be put right. `next` is undefined
 * where it leads back. Must be called where a page is built.
 */
export function storeAndOpen(next: PageKey | undefined, store: () => Promise<unknown>): Guarded<[]> {
  const loader = inject(LoaderService);
  const navigation = inject(NavigationService);
  const util = inject(UtilService);
  let open: Way | undefined;
  return guard(async () => {
    if (open) void util.presentToast('This is stored already', 'done');
    else {
      if (next) await loader.during(navigation.fetch(next));
      const way = await store();
      if (typeof way !== 'function') return;
      open = way as Way;
    }
    await open();
    // whoever comes back begins anew; a page that leads back is done, though it may stand until there is a connection
    if (next) open = undefined;
  });
}
