import { effect, inject } from '@angular/core';
import { type GeneratedReport, ReportService } from '#backend/reports';

// most reports are generated within seconds, some take 15 minutes
const FIRST_PAUSE_MS = 3_000;
const MAX_PAUSE_MS = 30_000;

const isGenerated = (report?: GeneratedReport): report is GeneratedReport => !!report && report.report_status !== 'GENERATING';

/**
 * Checks repeatedly whether pending reports are finished, and calls `onGenerated` with those that are finished or have failed. Must be called in
 * an injection context.
 */
export function whenGenerated(
  reports: () => readonly GeneratedReport[],
  onGenerated: (generated: readonly GeneratedReport[]) => void,
): void {
  const backend = inject(ReportService);
  effect((onCleanup) => {
    const pending = reports().filter((report) => !isGenerated(report));
    if (!pending.length) return;
    let isStopped = false;
    let pause = FIRST_PAUSE_MS;
    const check = async () => {
      // no requests while the page isn't visible
      const responses = document.hidden ? [] : await Promise.all(pending.map(({ id }) => backend.lookForReport(id)));
      if (isStopped) return;
      pause = Math.min(pause * 1.5, MAX_PAUSE_MS);
      timer = setTimeout(() => void check(), pause);
      const generated = responses.filter(isGenerated);
      if (generated.length) onGenerated(generated);
    };
    let timer = setTimeout(() => void check(), pause);
    onCleanup(() => {
      isStopped = true;
      clearTimeout(timer);
    });
  });
}
