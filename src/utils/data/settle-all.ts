/** Fails like `Promise.all`, but only when nothing runs any more. */
export async function settleAll<Result>(promises: Promise<Result>[]): Promise<Result[]> {
  await Promise.allSettled(promises);
  return Promise.all(promises);
}
