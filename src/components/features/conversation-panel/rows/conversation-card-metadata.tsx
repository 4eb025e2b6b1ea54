/*
 * Puts the small chips under a card's title: the place of work, then the agent or its model, then
 * the archived mark. The flags of the caller decide which groups are wanted, and the data decides
 * between agent and model. When no group is left, nothing at all is drawn.
 */
import { Archive } from "lucide-react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { AcpAgentChip, ModelChip } from "./agent-chip.tsx";
import type { ConversationCardProps } from "./conversation-card-props.ts";
import { MetadataChip } from "./metadata-chip.tsx";
import { PlaceChips } from "./place-chips.tsx";

function ArchivedChip() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return <MetadataChip icon={<Archive aria-hidden />} label={t(I18nKey.COMMON$ARCHIVED)} />;
}

type ConversationCardMetadataProps = Pick<
  ConversationCardProps,
  | "selectedRepository"
  | "workspaceWorkingDir"
  | "showRepositoryMetadata"
  | "showLlmProfiles"
  | "llmModel"
  | "agentKind"
  | "acpServer"
  | "acpModels"
> & { isArchived: boolean; className: string };

/** Where a conversation works, and who works there. */
export function ConversationCardMetadata({
  selectedRepository,
  workspaceWorkingDir,
  showRepositoryMetadata = true,
  showLlmProfiles = false,
  llmModel,
  agentKind,
  acpServer,
  acpModels,
  isArchived,
  className,
}: ConversationCardMetadataProps) {
  const hasAcpAgent = showLlmProfiles && agentKind === "acp";
  // An ACP agent gets one chip that also takes the model, so the plain model chip is ruled out.
  // With showLlmProfiles on, agentKind "acp" and a model give only AcpAgentChip; any other kind
  // gives only ModelChip, and no chip if the model is missing or empty.
  const model = showLlmProfiles && !hasAcpAgent && llmModel;
  // Without this, a card with no chips would still get an empty box with the margin from
  // className.
  if (!showRepositoryMetadata && !hasAcpAgent && !model && !isArchived) return null;
  return (
    <div className={cn("flex flex-wrap gap-1", className)}>
      {showRepositoryMetadata && (
        <div className="flex max-w-full min-w-0 gap-1">
          <PlaceChips
            selectedRepository={selectedRepository}
            workspaceWorkingDir={workspaceWorkingDir}
          />
        </div>
      )}
      {hasAcpAgent && <AcpAgentChip server={acpServer} model={llmModel} models={acpModels} />}
      {model && <ModelChip model={model} />}
      {isArchived && <ArchivedChip />}
    </div>
  );
}
