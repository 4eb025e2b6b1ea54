import type { AgentErrorEvent } from "@velquin/agent-server-client";
import { ChevronDown } from "lucide-react";
import { useTranslation } from "react-i18next";
import { MarkdownRenderer } from "#/components/features/markdown/markdown-renderer.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/utils.ts";
import {
  useExpansionState,
  useNestedExpansionKey,
} from "#/components/features/chat/steps/expansion.ts";

export function AgentErrorEventMessage({ event }: { event: AgentErrorEvent }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isOpen, toggle } = useExpansionState(useNestedExpansionKey("error-details"));
  return (
    <div className="text-sm">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={toggle}
        className="text-danger flex cursor-pointer items-center gap-1.5 font-semibold"
      >
        {t(I18nKey.CHAT_INTERFACE$AGENT_ERROR_MESSAGE)}
        <ChevronDown aria-hidden size={14} className={cn(isOpen && "rotate-180")} />
      </button>
      {isOpen && <MarkdownRenderer content={event.error} />}
    </div>
  );
}
