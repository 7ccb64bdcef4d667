import { effect, inject } from '@angular/core';
import { type GeneratedReport, ReportService } from '#backend/reports';

// most reports are made within seconds, some take a quarter of an hour
const FIRST_PAUSE_MS = 3_000;
const MAX_PAUSE_MS = 30_000;

const isMade = (report?: GeneratedReport): report is GeneratedReport => !!report && report.report_status !== 'GENERATING';

/** Looks for the reports that are still being made, and hands over those that are done or failed. Must be called where the page is built. */
export function whenMade(reports: () => readonly GeneratedReport[], take: (made: readonly GeneratedReport[]) => void): void {
  const backend = inject(ReportService);
  effect((onCleanup) => {
    const awaited = reports().filter((report) => !isMade(report));
    if (!awaited.length) return;
    let isOver = false;
    let pause = FIRST_PAUSE_MS;
    const look = async () => {
      // nobody waits before a screen that is off
      const found = document.hidden ? [] : await Promise.all(awaited.map(({ id }) => backend.lookForReport(id)));
      if (isOver) return;
      pause = Math.min(pause * 1.5, MAX_PAUSE_MS);
      timer = setTimeout(() => void look(), pause);
      const made = found.filter(isMade);
      if (made.length) take(made);
    };
    let timer = setTimeout(() => void look(), pause);
    onCleanup(() => {
      isOver = true;
      clearTimeout(timer);
    });
  });
}
