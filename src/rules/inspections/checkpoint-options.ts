/** A checkpoint's choices, which travel joined by ",". */
export const commaSeparated = (options?: string) => (options ? options.split(',') : []);
