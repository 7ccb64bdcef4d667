import { DestroyRef, inject } from '@angular/core';
import { garageToday } from '#core/words/dates';

const MINUTE_MS = 60_000;

/**
 * Calls `onChange` when a new day starts in the garage's time zone while a page is open, so that the page can update a preselected day.
 * Must be called in an injection context.
 */
export function onNewDay(zone: string | undefined, onChange: (previous: string, now: string) => void): void {
  let day = garageToday(zone);
  const checkDay = () => {
    const previous = day;
    day = garageToday(zone);
    if (day !== previous) onChange(previous, day);
  };
  const timer = setInterval(checkDay, MINUTE_MS);
  // timers stop while a phone sleeps
  document.addEventListener('visibilitychange', checkDay);
  inject(DestroyRef).onDestroy(() => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', checkDay);
  });
}
