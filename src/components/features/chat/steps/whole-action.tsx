import type { ActionEvent, ToolRecord } from "@velquin/agent-server-client";
import { RevealedBlock } from "#/components/shared/revealed-block.tsx";
import { getToolFamily } from "#/utils/conversations/tool-families.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { stringifyDetailValue } from "./details-text.ts";
import { InlineDiff } from "./tool-bodies/inline-diff.tsx";
import { readText } from "./tool-record.ts";

/** What the tool is called with, but for the texts that an edit compares. */
function readArguments({ kind: _kind, data, ...fields }: ToolRecord, isEdit: boolean) {
  const named = { ...(isRecord(data) ? data : { data }), ...fields };
  return Object.entries(named).flatMap(([name, value]) => {
    const text = stringifyDetailValue(value);
    const isCompared = isEdit && (name === "old_str" || name === "new_str");
    return text && !isCompared ? [{ name, text }] : [];
  });
}

/**
 * All that the agent is about to do, for someone who has to allow it: nothing is cut off, summed up
 * or hidden, not even by a box of its own to scroll in, and no line runs out.
 */
export function WholeAction({ event: { action, tool_name } }: { event: ActionEvent }) {
  const { old_str, new_str } = action;
  const isEdit = getToolFamily(action) === "edit" && Boolean(old_str || new_str);
  return (
    <section
      aria-label={tool_name}
      data-testid="whole-action"
      className="border-border bg-surface flex flex-col gap-2 rounded-lg border p-3 text-xs"
    >
      <h3 className="text-muted font-mono">{tool_name}</h3>
      <dl className="grid grid-cols-[auto_1fr] items-baseline gap-x-3 gap-y-1.5">
        {readArguments(action, isEdit).map(({ name, text }) => (
          <div key={name} className="contents">
            <dt className="text-muted">{name}</dt>
            <dd className="min-w-0">
              <RevealedBlock>{text}</RevealedBlock>
            </dd>
          </div>
        ))}
      </dl>
      {isEdit && (
        <InlineDiff oldText={readText(old_str)} newText={readText(new_str)} maxLines={Infinity} />
      )}
    </section>
  );
}
