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

/** One with names or figures in it: the app puts them into the sentence in its user's language. */
export class NamingRefusal extends Refusal {
  constructor(
    readonly sentence: string,
    readonly names: Record<string, string>,
  ) {
    super(sentence.replace(/\{\{(\w+)\}\}/g, (_, name: string) => names[name] ?? ''));
  }
}

export const ACCESS_DENIED = 'Access denied please contact your Garage owner';
