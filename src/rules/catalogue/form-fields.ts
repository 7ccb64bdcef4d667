/** What the model of a form needs from the screen. */
export interface FormFields {
  /** Scrolls to a field that the user has to fill in or correct. */
  show(field: string): void;
  /** Waits until pictures are uploaded. */
  settled(): Promise<unknown>;
}
