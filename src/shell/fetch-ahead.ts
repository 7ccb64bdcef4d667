import type { Injector } from '@angular/core';
import { HttpService } from '#core/backend/http';
import { idle } from '#core/screen/idle';
import { UtilService } from '#core/messages/util';
import { pages } from './pages';

const START_DELAY_MS = 2000;

/**
 * Once the first page has all it needs, the others are fetched too, one after the other while nothing else happens: they open at once,
 * also where the connection has gaps.
 */
export async function fetchAhead(injector: Injector): Promise<void> {
  await new Promise((next) => setTimeout(next, START_DELAY_MS));
  // first the code that tells of a lost connection: it can't wait for one
  await injector.get(UtilService).prepare();
  const http = injector.get(HttpService);
  for (const { load } of Object.values(pages)) {
    await idle();
    // some browsers never ask twice for a file that failed: without a connection one after the other would be lost
    await load().catch(() => http.nextAnswer());
  }
}
