/*
 * Draws the row for changes that are not committed, with their number, and unfolds it into a list
 * of the files. The parent owns the expanded state and the changes; this component only limits how
 * many are listed and counted.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import type { GitWorkspace } from "#/hooks/git/use-git-workspace.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { GitChange } from "#/types/git-change.ts";
import { AccordionPanel } from "./accordion-panel.tsx";
import { ChangeList } from "./change-list.tsx";
import { ToggleRow } from "./toggle-row.tsx";

/**
 * Limits the list and the number alike, so that "100+" stands above exactly 100 files.
 */
const MAX_FILES = 100;

/** Stands in the table only with its plural forms. */
const FILE_COUNT_KEY = "DIFF_VIEWER$UNCOMMITTED_FILE_COUNT";

type UncommittedChangesRowProps = {
  workspace: GitWorkspace;
  changes: readonly GitChange[];
  isExpanded: boolean;
  onToggle: () => void;
};

export function UncommittedChangesRow({
  workspace,
  changes,
  isExpanded,
  onToggle,
}: UncommittedChangesRowProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const panelId = useId();
  const count = changes.length;
  // 100 changes show as 100, but 101 show as "100+". The real count still goes to the translation,
  // which needs a number to choose the plural form; the replace option then puts the shown text in
  // its place.
  const shownCount = count > MAX_FILES ? `${MAX_FILES}+` : count;
  return (
    <li data-testid="uncommitted-changes">
      <ToggleRow isExpanded={isExpanded} controls={panelId} onToggle={onToggle} sha="-">
        <span className="min-w-0 flex-1 truncate font-semibold">
          {t(I18nKey.DIFF_VIEWER$UNCOMMITTED)}
        </span>
        {count > 0 && (
          <span className="text-muted shrink-0 text-xs">
            {t(FILE_COUNT_KEY, {
              count,
              replace: { count: shownCount },
            })}
          </span>
        )}
      </ToggleRow>
      <AccordionPanel id={panelId} isOpen={isExpanded}>
        <ChangeList workspace={workspace} changes={changes.slice(0, MAX_FILES)} />
      </AccordionPanel>
    </li>
  );
}
