import { RuntimeWaitingPlaceholder } from "#/components/blocks/runtime-waiting-placeholder.tsx";
import { useHasResumeFailed } from "#/hooks/use-has-resume-failed.ts";
import { UnreadableText } from "./unreadable-text.tsx";

/** Stands where something will be once the conversation's server can be asked. */
export function WaitingForRuntime() {
  if (!useHasResumeFailed()) return <RuntimeWaitingPlaceholder className="p-3" />;
  return (
    <p className="text-muted flex size-full items-center justify-center p-3 text-center text-sm">
      <UnreadableText />
    </p>
  );
}
