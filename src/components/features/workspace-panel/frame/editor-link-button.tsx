/*
 * Shows a button that opens the workspace's editor in a new browser tab, and nothing at all where
 * the editor is unavailable. The address comes from a query, and a click that finds none yet asks
 * for it again before opening. The button is disabled while the query loads or the agent is in one
 * of the pending states.
 */
import { CodeXml, ExternalLink } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useAgentState } from "#/hooks/use-agent-state.ts";
import { useEditorUrl } from "#/hooks/use-editor-url.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { formControlMutedHoverClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { LOAD_PENDING_STATES } from "#/utils/conversations/execution-status.ts";

/** Opens the workspace in an editor, where the conversation has one. */
export function EditorLinkButton() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { url, isLoading, isUnavailable, refetch } = useEditorUrl();
  const { curAgentState } = useAgentState();
  const { trackDownloadVsCodeButtonClicked } = useTracking();
  // Stands after the hooks, which React needs to run in the same order on each render.
  if (isUnavailable) return null;

  async function open() {
    // Counted before the address is known, so a click that ends without a window is tracked too.
    trackDownloadVsCodeButtonClicked();
    const address = url ?? (await refetch());
    // With noopener the opened page gets no handle on this one. If the second request brings no
    // address either, nothing opens.
    if (address) window.open(address, "_blank", "noopener,noreferrer");
  }

  return (
    <button
      type="button"
      aria-label={t(I18nKey.VSCODE$OPEN)}
      disabled={isLoading || LOAD_PENDING_STATES.includes(curAgentState)}
      onClick={() => void open()}
      className={cn(
        "border-border text-muted flex h-8 shrink-0 cursor-pointer items-center gap-1.5 rounded-md border px-2 text-sm disabled:cursor-not-allowed disabled:opacity-50",
        formControlMutedHoverClassName,
      )}
    >
      <CodeXml className="size-4" aria-hidden />
      {t(I18nKey.FILES$VSCODE)}
      <ExternalLink className="size-3" aria-hidden />
    </button>
  );
}
