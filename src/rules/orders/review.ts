/** What a customer wrote about a visit, and the reason that they gave for their stars. Both are stored as one text. */
export function readReview(comments: string | null | undefined): { review?: string; reason?: string } {
  const [review, reason] = (comments ?? '').split('%reason%');
  return { review, reason };
}
