import { useState } from "react";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";

/** An id is only looked up where it was first seen: another backend doesn't know it. */
export function useIsSameBackend(id: string | null): boolean {
  const backendId = useActiveBackend().backend.id;
  const [first, setFirst] = useState({ id, backendId });
  if (first.id === id) return first.backendId === backendId;
  setFirst({ id, backendId });
  return true;
}
