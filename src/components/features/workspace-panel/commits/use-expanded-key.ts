import { useState } from "react";

/** Of a list whose rows unfold one at a time. */
export function useExpandedKey() {
  const [expandedKey, expand] = useState<string | null>(null);
  const toggle = (key: string) => expand(expandedKey === key ? null : key);
  return { expandedKey, expand, toggle };
}
