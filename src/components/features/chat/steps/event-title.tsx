import type { ActionEvent } from "@velquin/agent-server-client";
import { useQueryClient } from "@tanstack/react-query";
import { createContext, type ReactNode, use } from "react";
import { useTranslation } from "react-i18next";
import { RichText } from "#/components/shared/rich-text.tsx";
import { openFileInFilesTab } from "#/hooks/client-tools/tavrel-ui.ts";
import { findCachedConversation } from "#/hooks/conversations/cached-conversations.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { UiEvent } from "#/types/conversation-event.ts";
import { isObservationEvent } from "#/utils/conversations/event-guards.ts";
import { getPathBasename } from "#/utils/conversations/workspace-paths.ts";
import { shortenId } from "#/utils/data/shorten-id.ts";
import type { LabelledStep } from "./describe-project-step.ts";
import {
  getActionTitleDescriptor,
  getObservationTitleDescriptor,
  type TitleDescriptor,
} from "./title-descriptor.ts";
import { readText } from "#/utils/conversations/tool-record.ts";

/**
 * Whether paths open their files. It takes a Files tab beside the chat, and a title that does not
 * stand inside of a button.
 */
export const PathLinksEnabledContext = createContext(false);

/** The last name of the path; that of a directory ends in a slash. */
function getPathDisplayName(path: string): string {
  const name = getPathBasename(path);
  if (!name) return path;
  const isDirectory = /[/\\]$/.test(path) || !name.includes(".");
  return isDirectory ? `${name}/` : name;
}

/** A file path in a title. */
export function PathComponent({ children }: { children?: ReactNode }) {
  const isLink = use(PathLinksEnabledContext);
  const path = readText(children);
  const name = getPathDisplayName(path);
  // The title may have a tooltip of the kit already, with its time.
  if (!isLink) {
    return (
      <span dir="ltr" title={path}>
        {name}
      </span>
    );
  }
  return (
    <button
      type="button"
      dir="ltr"
      title={path}
      className="hover:text-contrast underline-offset-2 hover:underline"
      onClick={(event) => {
        event.stopPropagation();
        openFileInFilesTab(path);
      }}
    >
      {name}
    </button>
  );
}

/** A command, a pattern or a name in a title. */
function CommandComponent({ children }: { children?: ReactNode }) {
  return <span className="font-mono font-bold">{children}</span>;
}

const MARKERS = { path: <PathComponent />, cmd: <CommandComponent /> };

function ConversationName({ id }: { id: string }) {
  const title = findCachedConversation(useQueryClient(), id)?.title?.trim();
  return title || shortenId(id);
}

function LabelledTitle({ label, subject }: LabelledStep) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (!subject) return t(label);
  return (
    <>
      {t(label)}:{" "}
      <bdi className="font-bold">
        {typeof subject === "string" ? subject : <ConversationName id={subject.conversationId} />}
      </bdi>
    </>
  );
}

export function renderTitle(title: TitleDescriptor): ReactNode {
  if (typeof title === "string") return title;
  if ("label" in title) return <LabelledTitle {...title} />;
  return <RichText i18nKey={title.key} values={title.values} components={MARKERS} />;
}

export const getActionTitle = (event: ActionEvent): ReactNode =>
  renderTitle(getActionTitleDescriptor(event));

/** `action` is the one that the event answers, when it is known. */
export const getObservationTitle = (event: UiEvent, action?: ActionEvent): ReactNode =>
  isObservationEvent(event) ? renderTitle(getObservationTitleDescriptor(event, action)) : "";
