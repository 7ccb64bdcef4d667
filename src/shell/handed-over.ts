import type { AuthInfo, Garage, GarageUser } from '#core/session/records';

/** A signed-in session that the web portal hands over in the start address. */
export interface HandedOver {
  auth: AuthInfo;
  garage: Garage;
  user: GarageUser;
}

/** Reads the portal's text; anything that isn't a whole session is nothing. */
export function readHandedOver(text: string): HandedOver | undefined {
  try {
    const bytes = Uint8Array.from(atob(text.replace(/[^A-Za-z0-9+/=]/g, '')), (character) => character.charCodeAt(0));
    const session = JSON.parse(new TextDecoder().decode(bytes)) as Partial<HandedOver> | null;
    const { auth, garage, user } = session ?? {};
    const isWhole = typeof auth?.access_token === 'string' && garage?.garage_id && user?.user_id;
    // every page reads the roles: with anything but a text there, no later start would get past them
    return isWhole && typeof (user.roles ?? '') === 'string' ? { auth, garage, user } : undefined;
  } catch {
    return undefined;
  }
}
