import { rolesFor } from '../access';
import { hasRole, OWNER } from '../engine/accounts';
import type { Call } from '../engine/call';
import { RowError } from './columns';

export const may = ({ user }: Call, address: string) => {
  const roles = rolesFor(address);
  return !roles.length || hasRole(user, OWNER, ...roles);
};

/** Who may add masters may not always change them: an upload gives nobody more rights than the forms. */
export function checkMay(call: Call, address: string, column: string): void {
  if (!may(call, address)) throw new RowError(column, 'NOT_ALLOWED');
}
