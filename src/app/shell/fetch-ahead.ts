import type { Injector } from '@angular/core';
import { UtilService } from '../core/util';
import { pages } from './pages';

const PAUSE = 3000;
const idle = () => new Promise((next) => ('requestIdleCallback' in window ? requestIdleCallback(next) : setTimeout(next, 200)));

/**
 * Once the first page has all it needs, the others are fetched too, one after the other while nothing else happens: they open at once,
 * also where the connection has gaps.
 */
export async function fetchAhead(injector: Injector): Promise<void> {
  // the one that tells of a lost connection can't wait for one
  await injector.get(UtilService).prepare();
  await new Promise((next) => setTimeout(next, PAUSE));
  for (const { load } of Object.values(pages)) {
    await idle();
    // some browsers remember what couldn't be fetched, and never ask again
    if ((await load?.().catch(() => 'failed')) === 'failed') return;
  }
}
