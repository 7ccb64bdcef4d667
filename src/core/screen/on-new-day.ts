import { DestroyRef, inject } from '@angular/core';
import { garageToday } from '#core/words/dates';

const MINUTE = 60_000;

/**
 * Calls back when the garage's day has turned while a page stands open, so that a day which nobody chose follows. Must be called where the
 * page is built.
 */
export function onNewDay(zone: string | undefined, turned: (previous: string, now: string) => void): void {
  let day = garageToday(zone);
  const look = () => {
    const previous = day;
    day = garageToday(zone);
    if (day !== previous) turned(previous, day);
  };
  const timer = setInterval(look, MINUTE);
  // a sleeping phone counts no minutes
  document.addEventListener('visibilitychange', look);
  inject(DestroyRef).onDestroy(() => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', look);
  });
}
