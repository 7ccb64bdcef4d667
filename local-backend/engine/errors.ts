/** A request that is turned down; the message is shown to the user as it stands. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly status = 400,
    /** Of a creation whose first try is stored already: the answer to that. */
    readonly stored?: string,
  ) {
    super(message);
  }
}

export const ACCESS_DENIED = 'Access denied please contact your Garage owner';
