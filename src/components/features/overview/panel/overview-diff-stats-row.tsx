/*
 * Shows the changes row, with the added and deleted lines at its end and a git menu in the same
 * place. The row opens the changes, while the button over the figures opens the menu. The two are
 * siblings, so a click on the button doesn't open the changes as well.
 */
import { FileDiff, GitBranch } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { GitActionsMenu } from "#/components/blocks/git/git-actions-menu.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationOverviewDiffStats } from "#/hooks/git/use-conversation-overview-diff-stats.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatNumber } from "#/i18n/format-number.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { OverviewValueRow } from "./overview-value-row.tsx";
import { useOpenFromOverview } from "./use-open-from-overview.ts";

/**
 * Renders bare text or two coloured figures; the caller supplies the box around them.
 */
function LineTotals() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { additions, deletions, isLoading, isComplete } = useConversationOverviewDiffStats();
  if (isLoading) return "…";
  // Nothing is known, which is not the same as no changes.
  if (additions + deletions === 0 && !isComplete) return "-";
  // The plain number stays as count, by which i18next picks the plural form, while replace puts
  // the formatted number into the text.
  const format = (count: number) => ({
    count,
    replace: { count: formatNumber(count) },
  });
  // Reached with 0 and 0 only if the figures are complete, so zeros here do mean no changes.
  // Incomplete figures are shown as they are once one of them is above zero.
  return (
    <>
      <span className="text-status-success">
        {t(I18nKey.CONVERSATION$OVERVIEW_DIFF_ADDITIONS, format(additions))}
      </span>
      <span className="text-status-error">
        {t(I18nKey.CONVERSATION$OVERVIEW_DIFF_DELETIONS, format(deletions))}
      </span>
    </>
  );
}

/**
 * The button must be rendered before the figures, since its peer class can affect only later
 * siblings: it hides them while it has keyboard focus or its menu is open. It is transparent until
 * then or until the pointer is over the group, but keeps its place and can be reached by keyboard
 * throughout.
 */
function GitActionsButton() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The record may not be loaded or may name no provider. The menu then gets "github".
  const { data: record } = useConversationRecord();
  const [isOpen, setIsOpen] = useState(false);
  const buttonRef = useRef<HTMLButtonElement>(null);
  const label = t(I18nKey.CONVERSATION$OVERVIEW_DIFF_GIT_ACTIONS);
  return (
    <>
      <button
        ref={buttonRef}
        type="button"
        aria-label={label}
        title={label}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className={cn(
          formControlMutedIconButtonClassName,
          "peer absolute inset-y-1 end-0 w-full min-w-8 rounded-md opacity-0 group-hover:opacity-100 focus-visible:opacity-100 aria-expanded:opacity-100",
        )}
      >
        <GitBranch className="size-4" aria-hidden />
      </button>
      {isOpen && (
        <GitActionsMenu
          anchorRef={buttonRef}
          onClose={() => setIsOpen(false)}
          gitProvider={record?.git_provider ?? "github"}
        />
      )}
    </>
  );
}

/** How much the agent has changed. A pointer on the figures finds what to do with it. */
export function OverviewDiffStatsRow() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const open = useOpenFromOverview();
  // The figures let pointer events through, so a click on them lands on the button, which covers
  // the same area.
  return (
    <div className="relative">
      <OverviewValueRow
        icon={<FileDiff className="size-4" />}
        label={t(I18nKey.COMMON$CHANGES)}
        title={t(I18nKey.CONVERSATION$OVERVIEW_OPEN_CHANGES)}
        onClick={open.changes}
      />
      <div className="group absolute inset-y-0 end-0 flex min-w-8 items-center justify-end">
        <GitActionsButton />
        <div className="pointer-events-none flex gap-1.5 px-2 text-sm tabular-nums group-hover:opacity-0 peer-focus-visible:opacity-0 peer-aria-expanded:opacity-0">
          <LineTotals />
        </div>
      </div>
    </div>
  );
}
