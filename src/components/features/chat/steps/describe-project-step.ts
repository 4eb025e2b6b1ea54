/*
 * Maps a project step to a label and a subject, which is either plain text or a conversation id
 * for the caller to resolve. Fields that are absent leave the subject empty, while the label still
 * follows from the kind.
 */
import type { ActionEvent } from "@velquin/agent-server-client";
import { I18nKey } from "#/i18n/declaration.ts";
import { getPathBasename } from "#/utils/conversations/workspace-paths.ts";
import { readText } from "#/utils/conversations/tool-record.ts";

/**
 * Not anchored, so a host may stand before the match and more path after it:
 * "team/app/pull/12/files" gives team, app and 12.
 */
const PULL_REQUEST = /([^/]+)\/([^/]+)\/pull\/(\d+)/;

/** A word for the step, and what it is about. */
export type LabelledStep = { label: I18nKey; subject: string | { conversationId: string } };

/** What an agent does for its project. A result without its call only has the kind. */
export function describeProjectStep(step: ActionEvent["action"]): LabelledStep {
  const name = readText(step.name);
  const conversationId = readText(step.conversation_id);
  const conversation = conversationId ? { conversationId } : "";
  // Without the suffix, a call and its result reach the same case, such as SaveProjectFileAction
  // and SaveProjectFileObservation.
  switch (step.kind.replace(/(Action|Observation)$/, "")) {
    case "SaveProjectFile":
      return {
        label: I18nKey.PROJECTS$FILES,
        subject: name || getPathBasename(readText(step.path)),
      };
    case "CopyProjectFile":
      return { label: I18nKey.PROJECTS$FILES, subject: name };
    case "ProjectMemory":
      return { label: I18nKey.PROJECTS$MEMORY, subject: name };
    case "ReportPullRequest": {
      // A url that doesn't match leaves owner undefined, and the subject empty.
      const [, owner, repo, number] = PULL_REQUEST.exec(readText(step.url)) ?? [];
      return {
        label: I18nKey.COMMON$PULL_REQUEST,
        subject: owner ? `${owner}/${repo}#${number}` : "",
      };
    }
    case "StartConversation":
      // The title wins over the conversation id when both are there.
      return {
        label: I18nKey.COMMON$START_CONVERSATION,
        subject: readText(step.title) || conversation,
      };
    case "MessageConversation":
      return { label: I18nKey.CHAT_INTERFACE$TOOLTIP_SEND_MESSAGE, subject: conversation };
    case "ReadConversation":
      return { label: I18nKey.AUTOMATION_SETUP$VIEW_CONVERSATION, subject: conversation };
    default:
      // Kinds without a case get the general project label and no subject.
      return { label: I18nKey.PROJECTS$PROJECT_TAB, subject: "" };
  }
}
