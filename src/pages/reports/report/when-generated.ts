import { effect, inject } from '@angular/core';
import { type GeneratedReport, ReportService } from '#backend/reports';

// most reports are generated within seconds, some take 15 minutes
const FIRST_PAUSE_MS = 3_000;
const MAX_PAUSE_MS = 30_000;

const isGenerated = (report?: GeneratedReport): report is GeneratedReport => !!report && report.report_status !== 'GENERATING';

/**
 * Checks repeatedly whether pending reports are finished, and calls `take` with those that are finished or have failed. Must be called in
 * an injection context.
 */
export function whenGenerated(reports: () => readonly GeneratedReport[], take: (generated: readonly GeneratedReport[]) => void): void {
  const backend = inject(ReportService);
  effect((onCleanup) => {
    const awaited = reports().filter((report) => !isGenerated(report));
    if (!awaited.length) return;
    let isOver = false;
    let pause = FIRST_PAUSE_MS;
    const check = async () => {
      // nobody is waiting while the page isn't visible
      const found = document.hidden ? [] : await Promise.all(awaited.map(({ id }) => backend.lookForReport(id)));
      if (isOver) return;
      pause = Math.min(pause * 1.5, MAX_PAUSE_MS);
      timer = setTimeout(() => void check(), pause);
      const generated = found.filter(isGenerated);
      if (generated.length) take(generated);
    };
    let timer = setTimeout(() => void check(), pause);
    onCleanup(() => {
      isOver = true;
      clearTimeout(timer);
    });
  });
}
