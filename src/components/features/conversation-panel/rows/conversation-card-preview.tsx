/*
 * Draws the full details of one conversation: status and title on top, and below them a two-column
 * list of labels and values. Nearly all of it is read straight from the conversation, while the
 * title, the archived state and the profile name come from the caller. Tags pass through two steps
 * before they are drawn, first into entries and then through nameProjectTags with the known
 * project names. A row whose value is missing is left out, except that a tag without a text keeps
 * its row and shows a dash.
 */
import { Folder, GitBranch } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { ConversationStatusIndicator } from "#/components/blocks/conversations/conversation-status-indicator.tsx";
import { ConversationTitleText } from "#/components/blocks/conversations/conversation-title-text.tsx";
import { AgentBrandIcon } from "#/components/shared/agent-brand-icon.tsx";
import { GitProviderIcon } from "#/components/shared/git-provider-icon.tsx";
import { useProjectNames } from "#/hooks/projects/use-project-names.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { getAcpProviderIcon } from "#/utils/acp/providers.ts";
import {
  getConversationTagEntries,
  hasOpenQuestion,
} from "#/utils/conversations/conversation-tags.ts";
import { formatMoment } from "#/utils/data/format-moment.ts";
import { getShownFolder } from "./get-shown-folder.ts";
import { nameProjectTags } from "./name-project-tags.ts";
import { getTagKeyIcon } from "./tag-icons.tsx";
import { formatTagKeyLabel, formatTagValueLabel } from "./tag-labels.ts";

type PreviewRowProps = { label: string; icon?: ReactNode; children: ReactNode };

/**
 * Returns the term and its value without a box around them, because both have to be direct
 * children of the grid to fall into its two columns. A wrapper would put the pair into a single
 * cell. The value takes its direction from its own text, whatever the language of the page.
 */
function PreviewRow({ label, icon, children }: PreviewRowProps) {
  return (
    <>
      <dt className="text-muted wrap-anywhere">{label}</dt>
      <dd className="flex min-w-0 gap-1.5 [&>svg]:mt-0.5 [&>svg]:size-3 [&>svg]:shrink-0">
        {icon}
        <span dir="auto" className="min-w-0 text-start wrap-anywhere">
          {children}
        </span>
      </dd>
    </>
  );
}

type ConversationCardPreviewProps = {
  conversation: AppConversation;
  title: string;
  titlePending: boolean;
  isArchived: boolean;
  /** Missing while the profiles load, null when there is no such profile. */
  agentProfileName?: string | null;
};

/** All that a row has no room for. */
export function ConversationCardPreview({
  conversation,
  title,
  titlePending,
  isArchived,
  agentProfileName,
}: ConversationCardPreviewProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Repository and folder exclude each other, and the branch depends on the repository. A
  // repository with branch "main" gives two rows and hides the folder; without a repository, a
  // branch is not shown even if it is set, and the folder takes the place if there is one.
  const { selected_repository, selected_branch, llm_model, agent_kind } = conversation;
  const folder = getShownFolder(conversation);
  // The id decides whether there can be a row, the name what it says. With an id, a name of
  // undefined gives no row yet, so the id doesn't flash up before the name is loaded; null or an
  // empty name gives the row with the id and the label for ids.
  const agentProfileId = conversation.launched_agent_profile?.agent_profile_id;
  // The hook runs on every draw, whatever the tags are, and has to stay outside any condition. The
  // cards in the list avoid this call by choosing another component when no tag belongs to a
  // project.
  const tagEntries = nameProjectTags(
    getConversationTagEntries(conversation.tags),
    useProjectNames(),
  );
  // An empty result leaves out the last row.
  const createdAt = formatMoment(conversation.created_at);
  return (
    <>
      <p className="text-contrast flex gap-2 font-medium">
        <span className="flex h-lh items-center">
          <ConversationStatusIndicator
            executionStatus={conversation.execution_status}
            sandboxStatus={conversation.sandbox_status}
            isAsking={hasOpenQuestion(conversation.tags)}
            isArchived={isArchived}
          />
        </span>
        <span dir="auto" className="min-w-0 wrap-anywhere">
          <ConversationTitleText title={title} pending={titlePending} />
        </span>
      </p>
      <dl className="mt-2 grid grid-cols-[80px_1fr] gap-x-2 gap-y-1.5">
        {selected_repository ? (
          <>
            <PreviewRow
              label={t(I18nKey.CONVERSATION_PANEL$PREVIEW_REPO)}
              icon={<GitProviderIcon gitProvider={conversation.git_provider} />}
            >
              {selected_repository}
            </PreviewRow>
            {selected_branch && (
              <PreviewRow
                label={t(I18nKey.CONVERSATION_PANEL$PREVIEW_BRANCH)}
                icon={<GitBranch aria-hidden />}
              >
                {selected_branch}
              </PreviewRow>
            )}
          </>
        ) : (
          folder && (
            <PreviewRow
              label={t(I18nKey.CONVERSATION_PANEL$PREVIEW_DIRECTORY)}
              icon={<Folder aria-hidden />}
            >
              {folder}
            </PreviewRow>
          )
        )}
        {llm_model && (
          <PreviewRow
            label={t(I18nKey.CONVERSATION_PANEL$PREVIEW_MODEL)}
            icon={
              <AgentBrandIcon
                kind={
                  agent_kind === "acp" ? getAcpProviderIcon(conversation.acp_server) : "velquin"
                }
              />
            }
          >
            {llm_model}
          </PreviewRow>
        )}
        {agentProfileId && agentProfileName !== undefined && (
          <PreviewRow
            label={t(
              agentProfileName
                ? I18nKey.CONVERSATION_PANEL$PREVIEW_AGENT_PROFILE
                : I18nKey.CONVERSATION_PANEL$PREVIEW_AGENT_PROFILE_ID,
            )}
          >
            {agentProfileName || agentProfileId}
          </PreviewRow>
        )}
        {tagEntries.map(([key, value]) => {
          // The icon can depend on the value as well as on the key. Its name needs the capital
          // letter, since JSX takes a lowercase name for an HTML tag. The tag key also serves as
          // the React key, so it may occur only once among the entries.
          const Icon = getTagKeyIcon(key, value);
          return (
            <PreviewRow key={key} label={formatTagKeyLabel(key, t)} icon={<Icon aria-hidden />}>
              {formatTagValueLabel(key, value, t) || "—"}
            </PreviewRow>
          );
        })}
        {createdAt && <PreviewRow label={t(I18nKey.CONVERSATION$CREATED)}>{createdAt}</PreviewRow>}
      </dl>
    </>
  );
}
