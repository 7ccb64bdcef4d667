import type { AuthInfo, Garage, GarageUser } from '#core/session/records';

/** A session that the web portal passes to the app in the URL, so that the user is signed in. */
export interface PortalSession {
  auth: AuthInfo;
  garage: Garage;
  user: GarageUser;
}

/** Decodes the session. Returns undefined if it is invalid or incomplete. */
export function readPortalSession(text: string): PortalSession | undefined {
  try {
    const bytes = Uint8Array.from(atob(text.replace(/[^A-Za-z0-9+/=]/g, '')), (character) => character.charCodeAt(0));
    const session = JSON.parse(new TextDecoder().decode(bytes)) as Partial<PortalSession> | null;
    const { auth, garage, user } = session ?? {};
    const isComplete = typeof auth?.access_token === 'string' && garage?.garage_id && user?.user_id;
    // all pages read the roles; if these weren't a text, the app could never start again
    return isComplete && typeof (user.roles ?? '') === 'string' ? { auth, garage, user } : undefined;
  } catch {
    return undefined;
  }
}
