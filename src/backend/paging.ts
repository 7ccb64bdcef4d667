/** One page of a list. The list stands under `content` unless its request says otherwise. */
export type Page<T, Name extends string = 'content'> = { [K in Name]: T[] } & {
  /** From 0. */
  number: number;
  last: boolean;
  total_pages: number;
  total_elements: number;
};
