/**
 * The request that deletes a part or a service by marking it as inactive. Negative numbers, which older records can contain, are left out,
 * because the backend refuses them. It keeps the stored values then.
 */
export const deletionOf = <R extends { active?: boolean }>(request: R): R => ({
  ...(Object.fromEntries(Object.entries(request).filter(([, value]) => !(typeof value === 'number' && value < 0))) as R),
  active: false,
});
