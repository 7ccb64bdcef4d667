import { loadScript } from '#core/screen/load-script';
import type { StorageService } from '#core/session/session';
import { settings } from '#core/backend/settings';

/** Loads a service that sometimes asks signed-in users how satisfied they are. */
export async function startSurvey(storage: StorageService): Promise<void> {
  const user = storage.get('GARAGE_USER_INFO');
  const garage = storage.get('GARAGE_INFO');
  const country = storage.get('SYSTEM_COUNTRY');
  if (!user || !garage || !country) return;
  await loadScript(settings.SURVEY_SCRIPT_URL);
  (window as { satismeter?: (options: object) => void }).satismeter?.({
    writeKey: settings.SURVEY_WRITE_KEY,
    userId: user.user_id,
    traits: {
      user_name: user.display_name,
      email: user.email,
      Role: user.roles,
      phone: user.mobile_number,
      garage_name: garage.garage_name,
      Country: country.country_name,
      garage_id: garage.garage_id,
      Created_At: garage.created_at,
    },
  });
}
