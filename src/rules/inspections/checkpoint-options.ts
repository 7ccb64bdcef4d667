import { text } from '#core/words/text';

/** What is found at a checkpoint without options. */
export const LIGHTS = [
  { value: 'green', name: text('Green') },
  { value: 'yellow', name: text('Yellow') },
  { value: 'red', name: text('Red') },
];

/** A checkpoint's choices, which travel joined by ",". */
export const commaSeparated = (options?: string) => (options ? options.split(',') : []);
