import { text } from '#core/words/text';

/** What is found at a checkpoint without options. */
export const LIGHTS = [
  { value: 'green', name: text('Green') },
  { value: 'yellow', name: text('Yellow') },
  { value: 'red', name: text('Red') },
];

/** A finding as people read it. A checkpoint's own options are in the garage's words. */
export function findingText(value: string, t: (name: string) => string): string {
  const light = LIGHTS.find((item) => item.value === value);
  return light ? t(light.name) : value;
}

/** A checkpoint's choices, which travel joined by ",". */
export const commaSeparated = (options?: string) => (options ? options.split(',') : []);
