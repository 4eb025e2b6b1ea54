/*
 * Puts a parsed header on one line at the end side: an icon, the translated label and the title.
 * The title links to the sending conversation when the header has its id, and is plain text
 * otherwise.
 */
import { MessagesSquare } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ConversationMentionLink } from "#/components/blocks/markdown/conversation-mention-link.tsx";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { dropDirectionMarks } from "#/utils/data/drop-direction-marks.ts";
import { shortenId } from "#/utils/data/shorten-id.ts";
import type { ProjectMessageHeader as Header } from "./parse-project-message-header.ts";

/** Above a message that didn't come from the user: which conversation of the project has sent it. */
export function ProjectMessageHeader({
  header: { label, title, conversationId },
}: {
  header: Header;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // `bdi` keeps a title in another writing direction from reordering the label beside it. A title
  // with nothing left after the direction marks are dropped gives way to the shortened id, if
  // there is one.
  const name = (
    <bdi className="min-w-0 truncate">
      {dropDirectionMarks(title) || (conversationId && shortenId(conversationId))}
    </bdi>
  );
  // The icon and the label keep their width, so a long title is what gets cut off.
  return (
    <div
      data-testid="project-message-header"
      className="text-muted ms-auto flex max-w-[80%] items-center justify-end gap-1.5 pb-1 text-xs"
    >
      <MessagesSquare className="size-3.5 shrink-0" aria-hidden />
      <span className="shrink-0">{t(label)}</span>
      {conversationId ? (
        <ConversationMentionLink id={conversationId}>{name}</ConversationMentionLink>
      ) : (
        name
      )}
    </div>
  );
}
