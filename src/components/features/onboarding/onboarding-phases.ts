export const PHASE_ORDER_WITH_BACKEND = ["backend", "agent", "setup", "hello"] as const;

export type OnboardingPhase = (typeof PHASE_ORDER_WITH_BACKEND)[number];

export const PHASE_ORDER_WITHOUT_BACKEND: readonly OnboardingPhase[] =
  PHASE_ORDER_WITH_BACKEND.slice(1);

export function getInitialPhase(step: number): OnboardingPhase {
  const last = PHASE_ORDER_WITH_BACKEND.length - 1;
  return PHASE_ORDER_WITH_BACKEND[Math.min(Math.max(step, 0), last)] ?? "backend";
}

/** The phase that is so many steps further on, or the last or the first one that there is. */
export function movePhase(
  order: readonly OnboardingPhase[],
  phase: OnboardingPhase,
  steps: 1 | -1,
): OnboardingPhase {
  return order[Math.max(order.indexOf(phase), 0) + steps] ?? phase;
}
