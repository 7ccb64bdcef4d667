import { rolesFor } from '../access';
import { hasRole, OWNER } from '../engine/accounts';
import type { Call } from '../engine/call';
import { RowError } from './columns';

/** Whether the user may send this request: "PUT oms/part/:id". */
export const may = ({ user }: Call, address: string) => {
  const roles = rolesFor(address);
  return !roles.length || hasRole(user, OWNER, ...roles);
};

/**
 * Refuses a row if the user may not send this request. An upload must not allow more than the forms: some users may add parts, but not
 * change them.
 */
export function checkMay(call: Call, address: string, column: string): void {
  if (!may(call, address)) throw new RowError(column, 'NOT_ALLOWED');
}
