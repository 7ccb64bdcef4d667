/** A refused request. The message is shown to the user, so the app needs a translation of it. */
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
    readonly names: Record<string, string | number>,
  ) {
    super(sentence.replace(/\{\{(\w+)\}\}/g, (_, name: string) => String(names[name] ?? '')));
  }
}

/**
 * A refusal whose message stays in English, because only a faulty client causes it, or because the app shows its own text for the status.
 */
export class UntranslatedRefusal extends Refusal {}

export const ACCESS_DENIED = 'Access denied please contact your Garage owner';
