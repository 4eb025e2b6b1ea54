import { useEffect, useState } from "react";

/** Whether it is shown, or still on its way out. */
export function useIsPresent(isShown: boolean, leavingMs: number): boolean {
  const [isPresent, setIsPresent] = useState(isShown);
  if (isShown && !isPresent) setIsPresent(true);
  useEffect(() => {
    if (isShown) return;
    const timer = setTimeout(setIsPresent, leavingMs, false);
    return () => clearTimeout(timer);
  }, [isShown, leavingMs]);
  return isShown || isPresent;
}
