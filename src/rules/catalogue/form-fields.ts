/** What a screen does for the model of its form. */
export interface FormFields {
  /** Brings a field into sight, to be filled in or put right. */
  show(field: string): void;
  /** A picture may still be on its way. */
  settled(): Promise<unknown>;
}
