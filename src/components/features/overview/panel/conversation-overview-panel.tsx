/*
 * Draws the overview's title, the menu for pinning, and the rows that the user has pinned. The
 * pins are read once here and handed to the menu and the git section, so both work from the same
 * state. Git rows come first and the workspace last, with a line between them when both are shown.
 */
import { Folder } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Separator } from "#/components/shared/menu/separator.tsx";
import { useConversationRepository } from "#/hooks/git/use-conversation-repository.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { CONVERSATION_OVERVIEW_GIT_PARTS } from "#/utils/conversations/conversation-local-storage.ts";
import { useWorkspaceName } from "../use-workspace-name.ts";
import { OverviewDiffStatsRow } from "./overview-diff-stats-row.tsx";
import { OverviewGitSection } from "./overview-git-section.tsx";
import { OverviewSectionsMenu } from "./overview-sections-menu.tsx";
import { OverviewValueRow } from "./overview-value-row.tsx";
import { useOverviewPins } from "./use-overview-pins.ts";

/** Where the open conversation works and what has come of it. Whoever shows it gives it a frame. */
export function ConversationOverviewPanel() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const pins = useOverviewPins();
  const { repository, provider } = useConversationRepository();
  const workspaceName = useWorkspaceName();
  const isConnected = Boolean(repository && provider);
  // Says whether any git row would really appear, so that no separator stands above the workspace
  // without rows before it. Without a repository only "changes" counts: with just "branch" pinned
  // the result is false, with "changes" pinned too it is true, and OverviewGitSection then adds
  // nothing.
  const hasGitRows =
    pins.isSectionPinned("git") &&
    CONVERSATION_OVERVIEW_GIT_PARTS.some(
      (part) => pins.isGitPartPinned(part) && (isConnected || part === "changes"),
    );
  const title = t(I18nKey.CONVERSATION$OVERVIEW);
  return (
    <section data-testid="conversation-overview" aria-label={title} className="p-1.5">
      <div className="flex items-center justify-between ps-2">
        <h2 className="text-sm font-medium">{title}</h2>
        <OverviewSectionsMenu pins={pins} />
      </div>
      {hasGitRows && (
        <>
          {pins.isGitPartPinned("changes") && <OverviewDiffStatsRow />}
          <OverviewGitSection isGitPartPinned={pins.isGitPartPinned} />
        </>
      )}
      {hasGitRows && pins.isSectionPinned("workspace") && <Separator className="my-1.5" />}
      {pins.isSectionPinned("workspace") && (
        <OverviewValueRow
          icon={<Folder className="size-4" />}
          label={t(I18nKey.CONVERSATION$OVERVIEW_WORKSPACE)}
          value={workspaceName ?? t(I18nKey.CONVERSATION$OVERVIEW_NONE)}
        />
      )}
    </section>
  );
}
