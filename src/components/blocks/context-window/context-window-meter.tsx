/*
 * Reads the usage in an outer component and mounts the inner one only once there is a value, so
 * the hooks there can rely on its token counts. The inner one derives a single percentage for both
 * the ring and the button's label. It also owns the open flag, which turns the tooltip off while
 * the popover shows and which the details can clear through a callback.
 */
import { Popover } from "@base-ui/react/popover";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { PopoverSurface } from "#/components/shared/popover-surface.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { useEscapeBoundary } from "#/hooks/page/use-close-on-escape.ts";
import { useContextCompaction } from "#/hooks/use-context-compaction.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { type ContextUsage, contextWindowPercent } from "#/utils/conversations/context-usage.ts";
import { ContextWindowDetails } from "./context-window-details.tsx";
import { ContextWindowRing } from "./context-window-ring.tsx";
import { useContextUsageText } from "./use-context-usage-text.ts";
import { useContextWindowUsage } from "./use-context-window-usage.ts";

function Meter({ usage }: { usage: ContextUsage }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isOpen, setIsOpen] = useState(false);
  useEscapeBoundary(isOpen);
  // Here, since it goes on when the popover closes.
  const compaction = useContextCompaction(usage.perTurnToken);
  const percent = contextWindowPercent(usage.perTurnToken, usage.contextWindow);
  const usageText = useContextUsageText(percent);
  // Names both the button and the popover; only the button adds the current reading to it.
  const label = t(I18nKey.CHAT_INTERFACE$CONTEXT_WINDOW_METER_LABEL);
  return (
    <Popover.Root open={isOpen} onOpenChange={setIsOpen}>
      <StyledTooltip
        content={t(I18nKey.CHAT_INTERFACE$SHOW_CONTEXT)}
        placement="top"
        isDisabled={isOpen}
      >
        <Popover.Trigger
          data-testid="context-window-meter"
          aria-label={`${label}: ${usageText}`}
          className={cn(formControlMutedIconButtonClassName, "size-8 shrink-0")}
        >
          <ContextWindowRing percentage={percent} />
        </Popover.Trigger>
      </StyledTooltip>
      <PopoverSurface side="top" align="end" aria-label={label} className="w-72 text-sm">
        <ContextWindowDetails
          usage={usage}
          compaction={compaction}
          onClose={() => setIsOpen(false)}
        />
      </PopoverSurface>
    </Popover.Root>
  );
}

/** Shows beside the composer how full the agent's context is, as soon as that is known. */
export function ContextWindowMeter() {
  const usage = useContextWindowUsage();
  // Without a usage nothing is rendered. Should it go away later, the inner component unmounts,
  // and its open flag is lost with it.
  return usage && <Meter usage={usage} />;
}
