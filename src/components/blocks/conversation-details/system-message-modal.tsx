/*
 * Shows the system prompt and the tools from the event that `useSystemPrompt` finds, on two tabs.
 * The chosen tab and the open tools are kept in a store outside the components, so they are still
 * there when the dialog is opened again. Tools come in differing shapes and are brought into one
 * before they are listed; their parameters are drawn as a tree.
 */
import type { SystemPromptEvent, ToolDescription } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { create } from "zustand";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";
import { TabButton } from "#/components/shared/tab-button.tsx";
import { TabList } from "#/components/shared/tab-list.tsx";
import { useSystemPrompt } from "#/hooks/conversations/use-system-prompt.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { redactCustomSecrets } from "#/utils/conversations/redact-custom-secrets.ts";
import { toggleSetMember } from "#/utils/data/toggle-set-member.ts";
import { DetailsDialog } from "./details-dialog.tsx";
import { DetailsBlock, DetailsRow } from "./details-row.tsx";
import { JsonTree } from "./json-tree.tsx";

/** Servers describe a tool in more than one form. */
type AnyTool = Partial<ToolDescription> & {
  name?: string;
  description?: string;
  parameters?: Record<string, unknown>;
};

/**
 * Some tools carry their details under `function`, others at the top level. A title wins over the
 * name: a title of "Run" with the name "run_cmd" shows "Run". Empty strings fall through to the
 * next choice because of `||`, while parameters are passed over only when null or undefined.
 */
function readTool(tool: AnyTool) {
  const details = tool.function ?? tool;
  return {
    name: tool.title || tool.annotations?.title || details.name || "",
    description: tool.description || details.description || "",
    parameters: details.parameters ?? tool.parameters,
  };
}

/**
 * Without dynamic context the prompt is shown unchanged. Otherwise its trailing white space is
 * cut, so that exactly two line breaks precede the context, which goes through the redaction
 * first.
 */
function buildContent({ system_prompt, dynamic_context }: SystemPromptEvent): string {
  if (!dynamic_context?.text) return system_prompt.text;
  return `${system_prompt.text.trimEnd()}\n\n${redactCustomSecrets(dynamic_context.text)}`;
}

/**
 * `expanded` holds positions in the event's list of tools, not names.
 */
type View = { tab: "system" | "tools"; expanded: ReadonlySet<number> };

/**
 * Holds the view of one conversation at a time, the one changed last.
 */
const useLastView = create<View & { conversationId: string }>()(() => ({
  conversationId: "",
  tab: "system",
  expanded: new Set(),
}));

/** What is shown, which outlives the dialog as long as the same conversation is open. */
function useView(conversationId: string): [View, (changes: Partial<View>) => void] {
  const last = useLastView();
  // For another conversation the view starts from the defaults. The store itself is not written
  // until the user changes something.
  const view: View = last.conversationId === conversationId ? last : useLastView.getInitialState();
  // `setState` merges, so the whole view is written along with the change. If conversation A left
  // tool 2 open and the user picks the tools tab in B, `view` brings the empty set; without it,
  // tool 2 would be open in B as well.
  return [view, (changes) => useLastView.setState({ ...view, ...changes, conversationId })];
}

function ToolList({
  tools,
  expanded,
  onToggle,
}: {
  tools: readonly AnyTool[];
  expanded: ReadonlySet<number>;
  onToggle: (index: number) => void;
}) {
  // `readTool` keeps the order, so the index here is the same one that `expanded` holds.
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <ul>
      {tools.map(readTool).map(({ name, description, parameters }, index) => (
        <DetailsRow
          key={index}
          title={name}
          isExpanded={expanded.has(index)}
          onToggle={() => onToggle(index)}
        >
          <MarkdownRenderer content={description} includeStandard />
          {parameters && (
            <DetailsBlock title={t(I18nKey.SYSTEM_MESSAGE_MODAL$PARAMETERS)}>
              <div className="bg-surface-deep max-h-80 overflow-auto rounded-md p-3 font-mono text-xs leading-relaxed">
                <JsonTree value={parameters} />
              </div>
            </DetailsBlock>
          )}
        </DetailsRow>
      ))}
    </ul>
  );
}

/** What the agent of the open conversation was started with. */
export function SystemMessageModal({
  conversationId,
  onClose,
}: {
  conversationId: string;
  onClose: () => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const event = useSystemPrompt();
  const [{ tab, expanded }, change] = useView(conversationId);
  // Comes after the hooks, which React needs to run in the same order in every render.
  if (!event) return null;
  // A missing list counts as empty, and the tab for tools is then left out.
  const tools: readonly AnyTool[] = event.tools ?? [];
  return (
    <DetailsDialog
      testId="system-message-modal"
      title={t(I18nKey.SYSTEM_MESSAGE_MODAL$TITLE)}
      onClose={onClose}
    >
      <TabList className="border-border-subtle flex border-b text-sm">
        <TabButton isActive={tab === "system"} onClick={() => change({ tab: "system" })}>
          {t(I18nKey.SYSTEM_MESSAGE_MODAL$SYSTEM_MESSAGE_TAB)}
        </TabButton>
        {tools.length > 0 && (
          <TabButton isActive={tab === "tools"} onClick={() => change({ tab: "tools" })}>
            {t(I18nKey.SYSTEM_MESSAGE_MODAL$TOOLS_TAB)}
          </TabButton>
        )}
      </TabList>
      <div role="tabpanel" tabIndex={0} className="min-h-0 overflow-y-scroll">
        {tab === "tools" && (
          <ToolList
            tools={tools}
            expanded={expanded}
            onToggle={(index) => change({ expanded: toggleSetMember(expanded, index) })}
          />
        )}
        {tab === "system" && (
          <pre className="font-mono text-xs leading-relaxed wrap-anywhere whitespace-pre-wrap">
            {buildContent(event)}
          </pre>
        )}
      </div>
    </DetailsDialog>
  );
}
