import { type RefObject, useEffect, useState } from "react";

/** A click or key this soon after a question was meant for what stood there before. */
const FIRST_MOMENTS_MS = 600;

/** Whether the answers to a question have been on the screen for long enough, with this subject. */
export function useIsAnswerable(
  answersRef: RefObject<HTMLElement | null>,
  subject: string | undefined,
): boolean {
  const [seen, setSeen] = useState<string>();
  useEffect(() => {
    const answers = answersRef.current;
    if (!subject || !answers) return;
    let timer: number | undefined;
    const observer = new IntersectionObserver((entries) => {
      clearTimeout(timer);
      if (entries.at(-1)?.isIntersecting) {
        timer = window.setTimeout(() => setSeen(subject), FIRST_MOMENTS_MS);
      } else setSeen(undefined);
    });
    observer.observe(answers);
    return () => {
      observer.disconnect();
      clearTimeout(timer);
    };
  }, [answersRef, subject]);
  return subject !== undefined && seen === subject;
}
