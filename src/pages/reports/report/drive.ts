import { toLocalTime } from '#core/words/dates';
import { loadScript } from '#core/screen/load-script';
import { settings } from '#core/backend/settings';
import type { GeneratedReport } from '#backend/reports';

interface DrivePage {
  gapi?: { savetodrive: { render(container: HTMLElement, file: { src: string; filename: string; sitename: string }): void } };
}

/** Shows Google Drive's button for a file. Returns false if its script can't be loaded. */
export async function showDriveButton(container: HTMLElement, src: string, filename: string): Promise<boolean> {
  try {
    await loadScript(settings.DRIVE_SCRIPT_URL);
    (window as DrivePage).gapi!.savetodrive.render(container, { src, filename, sitename: 'Velmora' });
    return true;
  } catch {
    return false;
  }
}

/** The name of the file in Google Drive: the period of the report, followed by the name of the file itself. */
export function savedName({ report_from_date: from, report_to_date: to }: GeneratedReport, link: string, zone?: string): string {
  const days = from && to ? `${toLocalTime(from, zone)}-${toLocalTime(to, zone)}` : '';
  return days + link.slice(link.lastIndexOf('/') + 1);
}
