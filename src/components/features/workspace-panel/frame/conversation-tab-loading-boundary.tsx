/*
 * Lays a loading indicator over a tab's screen and fades between the two. The Suspense fallback
 * draws nothing itself: by mounting and unmounting it sets a flag in the boundary. That flag and
 * the caller's own one decide together whether the screen is transparent and inert.
 */
import { type ReactNode, Suspense, useLayoutEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { TextShimmer } from "#/components/shared/text-shimmer.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

function ConversationTabLoadingIndicator() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div
      role="status"
      className="text-muted flex h-full flex-col items-center justify-center gap-3 text-sm"
    >
      <LoadingSpinner size="small" />
      <TextShimmer duration={1}>{t(I18nKey.HOME$LOADING)}</TextShimmer>
    </div>
  );
}

/** Stands in for a screen whose code still loads. */
function Absence({ onChange }: { onChange: (isAbsent: boolean) => void }) {
  // A layout effect sets the flag before the browser paints, so no empty panel is seen ahead of
  // the indicator. The cleanup clears it once the screen takes the fallback's place.
  useLayoutEffect(() => {
    onChange(true);
    return () => onChange(false);
  }, [onChange]);
  return null;
}

type ConversationTabLoadingBoundaryProps = {
  /** The agent is not ready yet, and the screen would have little to show. */
  showAgentLoading: boolean;
  /**
   * A new value remounts the Suspense boundary with the screen in it, and the old screen's state
   * goes. From "terminal-a" to "terminal-b" the terminal starts afresh.
   */
  tabKey: string;
  children: ReactNode;
};

/** Covers a tab's screen until it has something to show. It loads on below. */
export function ConversationTabLoadingBoundary({
  showAgentLoading,
  tabKey,
  children,
}: ConversationTabLoadingBoundaryProps) {
  const [isAbsent, setIsAbsent] = useState(false);
  // Either cause is enough. The indicator stays mounted in both cases, hidden and with its
  // animations paused when nothing loads, so that it can fade out.
  const isLoading = showAgentLoading || isAbsent;
  return (
    <div className="relative h-full">
      <div
        inert={isLoading}
        className={cn(
          "h-full transition-opacity duration-350 ease-in-out motion-reduce:transition-none",
          isLoading && "opacity-0",
        )}
      >
        <Suspense key={tabKey} fallback={<Absence onChange={setIsAbsent} />}>
          {children}
        </Suspense>
      </div>
      <div
        className={cn(
          "pointer-events-none absolute inset-0",
          !isLoading && [
            "invisible opacity-0 **:[animation-play-state:paused]",
            "transition-[opacity,visibility] duration-350 ease-in-out motion-reduce:transition-none",
          ],
        )}
      >
        <ConversationTabLoadingIndicator />
      </div>
    </div>
  );
}
