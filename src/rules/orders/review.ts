/** Splits a customer's review into its text and the reason for the rating, which are stored in one text. */
export function readReview(comments: string | null | undefined): { review?: string; reason?: string } {
  const [review, reason] = (comments ?? '').split('%reason%');
  return { review, reason };
}
