import { useEffect, useRef } from "react";
import { showErrorToast } from "#/utils/toasts.tsx";

/**
 * For operations that take minutes. The screen that has begun one tells itself when that fails; once
 * it is closed, nobody would hear of it.
 */
export function useTellAfterClose(describeError: (error: unknown) => string) {
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  return <Args extends unknown[], Result>(operation: (...args: Args) => Promise<Result>) =>
    async (...args: Args): Promise<Result> => {
      try {
        return await operation(...args);
      } catch (error) {
        if (!isOpen.current) showErrorToast(describeError(error));
        throw error;
      }
    };
}
