import { useCallback, useState } from "react";

/** Of a list whose rows unfold one at a time. */
export function useExpandedKey() {
  const [expandedKey, expand] = useState<string | null>(null);
  const toggle = useCallback(
    (key: string) => expand((current) => (current === key ? null : key)),
    [],
  );
  return { expandedKey, expand, toggle };
}
