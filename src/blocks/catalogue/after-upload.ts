import { DestroyRef, inject } from '@angular/core';
import { CsvService, type CsvUpload } from '#backend/catalogue-csv';

const FIRST_PAUSE_MS = 3000;
const MAX_PAUSE_MS = 15 * 60_000;

/**
 * Returns a function that refreshes a list as soon as the backend has processed an uploaded file, because the list lacks its rows until
 * then. Must be called in an injection context.
 */
export function afterUpload(): (upload: CsvUpload, refresh: () => unknown) => void {
  const csv = inject(CsvService);
  const waiting = new Set<ReturnType<typeof setTimeout>>();
  const page = inject(DestroyRef);
  page.onDestroy(() => waiting.forEach(clearTimeout));

  const wait = (upload: CsvUpload, refresh: () => unknown, pause: number) => {
    const timer = setTimeout(async () => {
      waiting.delete(timer);
      const latest = await csv.getLatestCsvUploads();
      if (page.destroyed) return;
      if (latest?.content.some(({ id, status }) => id === upload.id && status !== 'PENDING')) refresh();
      else if (pause < MAX_PAUSE_MS) wait(upload, refresh, 2 * pause);
    }, pause);
    waiting.add(timer);
  };
  return (upload, refresh) => wait(upload, refresh, FIRST_PAUSE_MS);
}
