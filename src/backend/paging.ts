/** One page of a list. The rows are in `content`, unless the request uses another name. */
export type Page<T, Name extends string = 'content'> = { [K in Name]: T[] } & {
  /** The index of the page, beginning with 0. */
  number: number;
  last: boolean;
  total_pages: number;
  total_elements: number;
};
