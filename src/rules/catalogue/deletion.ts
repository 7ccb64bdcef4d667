/**
 * The request that deletes a part or a service: stored as inactive. The backend takes no figures below 0, which older records have; left
 * out they stay as they are.
 */
export const deletionOf = <R extends { active?: boolean }>(request: R): R => ({
  ...(Object.fromEntries(Object.entries(request).filter(([, value]) => !(typeof value === 'number' && value < 0))) as R),
  active: false,
});
