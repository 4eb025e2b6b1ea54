/*
 * Renders a toggle that pins a route as the home page or unpins it. The pinned route is held in a
 * store opened for the active backend: the button subscribes to it, compares its value with its
 * own route, and on a click writes the route or null.
 */
import { Pin } from "lucide-react";
import { useMemo, useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { openPinnedHomeRoute } from "#/stores/pinned-home-route.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { hoverRevealActionClassName } from "#/utils/classes/hover-reveal-classes.ts";
import { cn } from "#/utils/cn.ts";

/** Lets a page take the place of the home page. */
export function PinHomeButton({ route }: { route: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const active = useActiveBackend();
  // Kept while the backend stays the same, so that subscribe and read needn't change between
  // renders; React subscribes anew whenever it gets another subscribe function.
  const pinned = useMemo(() => openPinnedHomeRoute(active), [active]);
  const isPinned = useSyncExternalStore(pinned.subscribe, pinned.read) === route;
  // Names what a click will do, not the present state, which aria-pressed tells.
  const label = t(isPinned ? I18nKey.SIDEBAR$UNPIN_AS_HOME : I18nKey.SIDEBAR$PIN_AS_HOME);
  return (
    <button
      type="button"
      tabIndex={-1}
      data-testid={`pin-home-${route.slice(1)}`}
      aria-pressed={isPinned}
      aria-label={label}
      title={label}
      onClick={() => pinned.write(isPinned ? null : route)}
      className={cn(
        formControlMutedIconButtonClassName,
        "absolute inset-y-0 end-1 my-auto size-7 rounded-md",
        hoverRevealActionClassName(isPinned),
      )}
    >
      <Pin className={cn("size-3.5", isPinned && "fill-current")} aria-hidden />
    </button>
  );
}
