import { toLocalTime } from '#core/words/dates';
import { loadScript } from '#core/screen/load-script';
import { settings } from '#core/backend/settings';
import type { GeneratedReport } from '#backend/reports';

interface DrivePage {
  gapi?: { savetodrive: { render(place: HTMLElement, file: { src: string; filename: string; sitename: string }): void } };
}

/** Shows Google Drive's button for a file. False when its script can't be had. */
export async function showDriveButton(place: HTMLElement, src: string, filename: string): Promise<boolean> {
  try {
    await loadScript(settings.DRIVE_SCRIPT_URL);
    (window as DrivePage).gapi!.savetodrive.render(place, { src, filename, sitename: 'Velmora' });
    return true;
  } catch {
    return false;
  }
}

/** The name under which a file is saved there: its own, behind the days that the report is about. */
export function savedName({ report_from_date: from, report_to_date: to }: GeneratedReport, link: string, zone?: string): string {
  const days = from && to ? `${toLocalTime(from, zone)}-${toLocalTime(to, zone)}` : '';
  return days + link.slice(link.lastIndexOf('/') + 1);
}
