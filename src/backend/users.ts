import { pathSegment } from '#core/backend/address';
import type { GarageUser } from '#core/session/records';
import { BackendService } from './backend-service';
import type { Page } from './paging';

const ONE_TIME_CODE = 'auth/g/otp';
const GARAGE_USERS = 'customer/garage/user';
const USER_TOKEN = 'user_token/sign_up';

export interface OtpRequest {
  mobile_number: string;
  country_phone_code: string;
  user_type: 'GARAGE_OWNER';
}
export interface TokenResponse {
  access_token: string;
  /** True if the number was unknown and a new user was created. */
  created: boolean;
  user_id: number;
}
/** Roles are sent as a list, but returned as one text, separated by ",". */
export type GarageUserRequest = Omit<GarageUser, 'user_id' | 'roles'> & { roles: string[] };
/** Only the changed members. Null clears a value. */
export type GarageUserChanges = Partial<Omit<GarageUser, 'roles' | 'max_discount'>> & {
  user_id: number;
  roles?: string[];
  max_discount?: number | null;
};

export abstract class Users extends BackendService {
  generateOtp(request: OtpRequest) {
    return this.postRepeatable<boolean>(ONE_TIME_CODE, request);
  }
  getOtpViaEmail(mobile_number: string, email: string, country_phone_code: string) {
    return this.get<object>(`${ONE_TIME_CODE}/email`, { mobile_number, email, country_phone_code });
  }
  validateOtp(mobile_number: string, otp: string, country_phone_code: string) {
    return this.postRepeatable<TokenResponse>(`${ONE_TIME_CODE}/${pathSegment(mobile_number)}`, { otp, country_phone_code });
  }
  getGarageUserByUserId(user_id: number) {
    return this.get<GarageUser>(GARAGE_USERS, { user_id });
  }
  /** Loads the user with the access token `authorization` instead of the current session. */
  getUserByToken(user_id: number, authorization: string) {
    return this.getQuietly<GarageUser>(GARAGE_USERS, { user_id }, { authorization });
  }
  getAllGarageUsers(garage_id = this.garageId) {
    return this.get<GarageUser[]>(GARAGE_USERS, { garage_id });
  }
  getGarageUsersByUserIds(garage_id: number, garage_user_ids: readonly number[]) {
    return this.get<GarageUser[]>(`${GARAGE_USERS}/all`, { garage_id, garage_user_ids });
  }
  getGarageUsersForMultiBranchGarages(garage_ids: readonly number[], page = 0) {
    return this.get<Page<GarageUser>>(`${GARAGE_USERS}/multi/garage`, { garage_ids, page });
  }
  createGarageUser(user: GarageUserRequest) {
    return this.post<GarageUser>('users/', user, undefined, { unique: 'mobile_number' });
  }
  updateGarageUser(user: GarageUserChanges) {
    return this.put<GarageUser>(`${GARAGE_USERS}/update`, user);
  }
  /** Replaces combined roles of earlier versions by the single roles that they consist of. */
  updateUserRoles(user_id: number) {
    return this.put<object>(`${GARAGE_USERS}/roles/${user_id}`, {}, undefined, { background: true });
  }
  /** Makes the user the owner of a garage. */
  UserTokenSignup(garage_id: number, user_id: number) {
    return this.post<object>(USER_TOKEN, { garage_id, user_id, user_type: 'GARAGE_OWNER' });
  }
}
