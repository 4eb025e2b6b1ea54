/** Runs something once and later; the result takes it back. */
export type Schedule = (run: () => void, delayMs: number) => () => void;

export const schedule: Schedule = (run, delayMs) => {
  const timer = setTimeout(run, delayMs);
  return () => clearTimeout(timer);
};
