/*
 * Offers a button that compacts the agent's context, with an explanation beside it. How full the
 * context window is decides whether a warning appears and how prominent the button is. The
 * compaction itself, its progress and the wording of the explanation come from
 * useContextCompaction.
 */
import { Info } from "lucide-react";
import { useTranslation } from "react-i18next";
import { CompactionIcon } from "#/components/blocks/context-window/compaction-icon.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { StyledTooltip } from "#/components/shared/buttons/styled-tooltip.tsx";
import { useContextCompaction } from "#/hooks/use-context-compaction.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import {
  type ContextUsage,
  contextTone,
  contextWindowPercent,
} from "#/utils/conversations/context-usage.ts";

/** Has the agent shorten what it remembers, and advises that in time. */
export function CompactContextSection({ perTurnToken, contextWindow }: ContextUsage) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The hook gets only the tokens of a turn; the size of the window matters just for the tone
  // below.
  const { handleCompact, isCompacting, isDisabled, description } =
    useContextCompaction(perTurnToken);
  // Any tone but neutral counts as filling up. The one flag drives both the warning and the
  // primary look of the button, so that they appear together.
  const isFillingUp = contextTone(contextWindowPercent(perTurnToken, contextWindow)) !== "neutral";
  // The explanation hangs on a button of its own, which stays enabled and can be focused while
  // compaction is disabled. As that button holds nothing but an icon, the same text is also its
  // accessible name.
  return (
    <div className="flex flex-col gap-2">
      {isFillingUp && (
        <p className="text-warning text-xs">{t(I18nKey.CONVERSATION$CONTEXT_FILLING_UP)}</p>
      )}
      <div className="flex items-center gap-2">
        <BrandButton
          type="button"
          variant={isFillingUp ? "primary" : "secondary"}
          isDisabled={isDisabled}
          aria-busy={isCompacting}
          onClick={handleCompact}
          startContent={<CompactionIcon isCompacting={isCompacting} />}
        >
          {t(I18nKey.CONVERSATION$COMPACT_CONTEXT)}
        </BrandButton>
        <StyledTooltip content={description} placement="top" tooltipClassName="max-w-64">
          <button
            type="button"
            aria-label={description}
            className={cn(formControlMutedIconButtonClassName, "size-8")}
          >
            <Info className="size-4" aria-hidden />
          </button>
        </StyledTooltip>
      </div>
    </div>
  );
}
