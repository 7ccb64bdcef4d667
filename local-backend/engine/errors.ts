/** A refused request. The message is shown to the user. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly status = 400,
    /** The first response, if a creation was already stored by an earlier attempt. */
    readonly stored?: string,
  ) {
    super(message);
  }
}

/** A refusal whose message contains names or numbers. The app translates the sentence and then inserts them. */
export class NamingRefusal extends Refusal {
  constructor(
    readonly sentence: string,
    readonly names: Record<string, string>,
  ) {
    super(sentence.replace(/\{\{(\w+)\}\}/g, (_, name: string) => names[name] ?? ''));
  }
}

export const ACCESS_DENIED = 'Access denied please contact your Garage owner';
