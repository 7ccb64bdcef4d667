import { text } from '#core/words/text';

/** The results to choose from if a checkpoint has no options of its own. */
export const LIGHTS = [
  { value: 'green', name: text('Green') },
  { value: 'yellow', name: text('Yellow') },
  { value: 'red', name: text('Red') },
];

/**
 * The result of a checkpoint as it is shown to users. A checkpoint's own options aren't translated, because the garage has written them.
 */
export function findingText(value: string, t: (name: string) => string): string {
  const light = LIGHTS.find((item) => item.value === value);
  return light ? t(light.name) : value;
}

/** The options of a checkpoint, which are stored as a comma-separated text. */
export const commaSeparated = (options?: string) => (options ? options.split(',') : []);
