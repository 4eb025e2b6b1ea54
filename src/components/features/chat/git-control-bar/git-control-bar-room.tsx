import { useActiveBackend } from "#/contexts/active-backend-context.tsx";

/** Holds the bar's place until it is there: the composer above doesn't move under the pointer. */
export function GitControlBarRoom({ hasFolder }: { hasFolder: boolean }) {
  const isCloud = useActiveBackend().backend.kind === "cloud";
  return isCloud || hasFolder ? <div className="h-6.5 pointer-coarse:h-11" /> : null;
}
