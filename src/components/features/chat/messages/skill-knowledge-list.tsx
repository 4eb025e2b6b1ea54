/*
 * Lists skills under a title, each a name that opens to show its knowledge. The text is split into
 * the server's frame, shown small and muted on top, and the skill's own body, rendered as Markdown
 * below.
 */
import { useTranslation } from "react-i18next";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { useNestedExpansionKey } from "../steps/expansion.ts";
import { DEFAULT_MARKDOWN_COMPONENTS } from "#/components/blocks/markdown/markdown-components.tsx";
import type { SkillReadyItem } from "../steps/skill-ready.ts";
import { NamedDetails } from "./named-details.tsx";
import { emphasiseImportantTags, parseSkillContent } from "./skill-content.ts";

/** The skills whose knowledge the agent was given. */
export function SkillKnowledgeList({ title, items }: { title: string; items: SkillReadyItem[] }) {
  return (
    <div className="flex flex-col gap-1">
      <p className="font-bold">{title}</p>
      {items.map((item) => (
        <SkillKnowledgeItem key={item.name} item={item} />
      ))}
    </div>
  );
}

function SkillKnowledgeItem({ item: { name, content } }: { item: SkillReadyItem }) {
  // The hook is called inside the props, yet at each render, as hooks require. A skill without
  // content passes no details to show.
  return (
    <NamedDetails name={name} expansionKey={useNestedExpansionKey(`skill-${name}`)}>
      {content && (
        <div className="py-1">
          <SkillKnowledgeContent content={content} />
        </div>
      )}
    </NamedDetails>
  );
}

function SkillKnowledgeContent({ content }: { content: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Runs only once the item is open, because `NamedDetails` doesn't mount its children before
  // that.
  const { matchInfo, filePath, body } = parseSkillContent(content);
  // Either part is enough for a header. Its dividing line is drawn only when a body follows.
  const hasHeader = Boolean(matchInfo || filePath);
  return (
    <>
      {hasHeader && (
        <div
          className={cn(
            "text-muted text-xs wrap-break-word",
            body && "border-border-subtle mb-2 border-b pb-2",
          )}
        >
          <p>{matchInfo}</p>
          {filePath && (
            <p>
              {t(I18nKey.COMMON$PATH)} <code>{filePath}</code>
            </p>
          )}
        </div>
      )}
      <MarkdownRenderer
        content={emphasiseImportantTags(body)}
        components={DEFAULT_MARKDOWN_COMPONENTS}
      />
    </>
  );
}
