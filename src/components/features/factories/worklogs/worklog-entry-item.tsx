/*
 * Renders one worklog entry as a list item, with its author and time above the body. JSON bodies
 * are set as preformatted text, and other content goes through the Markdown renderer. An
 * automation brings its name along in the entry, while a person is looked up by id to find an
 * email.
 */
import { useTranslation } from "react-i18next";
import { RelativeTime } from "#/components/blocks/automations/relative-time.tsx";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { useCloudOrgMember } from "#/hooks/cloud/use-cloud-org-member.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { WorklogAuthor, WorklogEntry } from "#/types/worklog.ts";

function WorklogAuthorLabel({ kind, name, id }: WorklogAuthor) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const isAutomation = kind === "automation";
  // Hooks must run on every render, so an automation passes null instead of skipping the call.
  const { data: member } = useCloudOrgMember(isAutomation ? null : id);
  // `||` lets an empty name or email give way to the general label as well. A person has that
  // label too until the member is loaded, or for good if there is none.
  const label = isAutomation
    ? name || t(I18nKey.WORKLOGS$AUTHOR_AUTOMATION)
    : member?.email || t(I18nKey.WORKLOGS$AUTHOR_USER);
  return <bdi className="text-contrast min-w-0 truncate font-medium">{label}</bdi>;
}

export function WorklogEntryItem({ entry }: { entry: WorklogEntry }) {
  // `title` is shown for JSON entries only. Their body is printed as it comes, without parsing, so
  // malformed JSON can still be read.
  const { author, created_at, content_type, title, body } = entry;
  return (
    <li className="border-border-subtle flex min-w-0 flex-col gap-2 border-b py-4 text-sm last:border-b-0">
      <div className="flex items-baseline gap-2">
        <WorklogAuthorLabel {...author} />
        <RelativeTime time={created_at} className="text-muted shrink-0 text-xs" />
      </div>
      {content_type === "json" ? (
        <>
          {title && (
            <h2 dir="auto" className="text-contrast font-medium wrap-anywhere">
              {title}
            </h2>
          )}
          <pre className="bg-surface-raised max-h-96 overflow-y-auto rounded-lg p-3 font-mono text-xs wrap-anywhere whitespace-pre-wrap">
            {body}
          </pre>
        </>
      ) : (
        <MarkdownRenderer content={body} includeStandard includeHeadings />
      )}
    </li>
  );
}
