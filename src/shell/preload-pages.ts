import type { Injector } from '@angular/core';
import { HttpService } from '#core/backend/http';
import { idle } from '#core/screen/idle';
import { UtilService } from '#core/messages/util';
import { pages } from './pages';

const START_DELAY_MS = 2000;

/**
 * Loads the code of all other pages in the background once the first page is ready. They then open immediately, even with a bad connection.
 */
export async function preloadPages(injector: Injector): Promise<void> {
  await new Promise((next) => setTimeout(next, START_DELAY_MS));
  // first the code of error messages, which is needed when the connection is lost
  await injector.get(UtilService).prepare();
  const http = injector.get(HttpService);
  for (const { load } of Object.values(pages)) {
    await idle();
    // some browsers never request a failed file again, so wait for a connection before loading the next one
    await load().catch(() => http.nextResponse());
  }
}
