/*
 * Shows a failed call as a heading that opens and closes the text of the error, which is rendered
 * as Markdown.
 */
import type { AgentErrorEvent } from "@velquin/agent-server-client";
import { ChevronDown } from "lucide-react";
import { useTranslation } from "react-i18next";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";
import { useExpansionState, useNestedExpansionKey } from "../steps/expansion.ts";
import { DEFAULT_MARKDOWN_COMPONENTS } from "#/components/blocks/markdown/markdown-components.tsx";

/** A call of the agent that went wrong. */
export function AgentErrorEventMessage({ event }: { event: AgentErrorEvent }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // The word is the same for every error, and the event isn't part of it, so this relies on the
  // nesting of the key to keep two errors apart.
  const { isOpen, toggle } = useExpansionState(useNestedExpansionKey("error-details"));
  // The details are mounted only while they are open. The chevron is hidden from screen readers,
  // so aria-expanded is what tells them the state.
  return (
    <div className="text-sm">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={toggle}
        className="text-danger flex cursor-pointer items-center gap-1.5 py-0.5 font-bold"
      >
        {t(I18nKey.CHAT_INTERFACE$AGENT_ERROR_MESSAGE)}
        <ChevronDown
          aria-hidden
          size={14}
          className={cn(
            "transition-transform motion-reduce:transition-none",
            isOpen && "rotate-180",
          )}
        />
      </button>
      {isOpen && (
        <div className="border-border-subtle ms-1.5 mt-1 border-s ps-4">
          <MarkdownRenderer content={event.error} components={DEFAULT_MARKDOWN_COMPONENTS} />
        </div>
      )}
    </div>
  );
}
