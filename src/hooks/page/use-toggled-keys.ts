import { useState } from "react";
import { toggleSetMember } from "#/utils/data/toggle-set-member.ts";

/** Which rows of a list are open. At first none. */
export function useToggledKeys<Key>(): [ReadonlySet<Key>, (key: Key) => void] {
  const [keys, setKeys] = useState<ReadonlySet<Key>>(new Set());
  return [keys, (key) => setKeys((current) => toggleSetMember(current, key))];
}
