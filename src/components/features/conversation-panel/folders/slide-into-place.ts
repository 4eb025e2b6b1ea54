import { isMotionReduced } from "#/utils/browser/is-motion-reduced.ts";

const DURATION_MS = 400;
const STEPS = 24;

// A spring of mass 1, stiffness 600 and damping 45: quick, and hardly beyond its end.
const DECAY = 45 / 2;
const FREQUENCY = Math.sqrt(600 - DECAY ** 2);

/** How much of the way is left after so many seconds. */
const springDistance = (seconds: number) =>
  Math.exp(-DECAY * seconds) *
  (Math.cos(FREQUENCY * seconds) + (DECAY / FREQUENCY) * Math.sin(FREQUENCY * seconds));

/** Changes the order of the elements, and lets each slide from its old place to the new one. */
export function slideIntoPlace(elements: Iterable<Element>, changeOrder: () => void): void {
  const tops = new Map(
    [...elements].map((element) => [element, element.getBoundingClientRect().top]),
  );
  changeOrder();
  if (isMotionReduced()) return;
  for (const [element, top] of tops) {
    const way = top - element.getBoundingClientRect().top;
    if (way === 0) continue;
    const frames = Array.from({ length: STEPS + 1 }, (_, step) => {
      const left = step === STEPS ? 0 : springDistance(((step / STEPS) * DURATION_MS) / 1000);
      return { transform: `translateY(${way * left}px)` };
    });
    element.animate(frames, DURATION_MS);
  }
}
