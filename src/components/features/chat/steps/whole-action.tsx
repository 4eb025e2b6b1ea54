import type { AcpToolCallEvent, ActionEvent, ToolRecord } from "@velquin/agent-server-client";
import { RevealedBlock } from "#/components/shared/revealed-block.tsx";
import { getToolFamily } from "#/utils/conversations/tool-families.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { readContentItem } from "./acp-details.ts";
import { stringifyDetailValue } from "./details-text.ts";
import { InlineDiff } from "./tool-bodies/inline-diff.tsx";
import { readText } from "#/utils/conversations/tool-record.ts";

/** What the tool is called with, but for the texts that an edit compares. */
function readArguments({ kind: _kind, data, ...fields }: ToolRecord, isEdit: boolean) {
  const named = { ...(isRecord(data) ? data : { data }), ...fields };
  return Object.entries(named).flatMap(([name, value]) => {
    const text = stringifyDetailValue(value);
    const isCompared = isEdit && (name === "old_str" || name === "new_str");
    return text && !isCompared ? [{ name, text }] : [];
  });
}

type Field = { name: string; text: string };

type Content = {
  name: string;
  fields: Field[];
  diffs: { path?: string; oldText: string; newText: string }[];
};

function readAction({ action, tool_name }: ActionEvent): Content {
  const [oldText, newText] = [readText(action.old_str), readText(action.new_str)];
  const isEdit = getToolFamily(action) === "edit" && Boolean(oldText || newText);
  return {
    name: tool_name,
    fields: readArguments(action, isEdit),
    diffs: isEdit ? [{ oldText, newText }] : [],
  };
}

function readAcpCall({ tool_kind, title, raw_input, content }: AcpToolCallEvent): Content {
  const input = isRecord(raw_input) ? Object.entries(raw_input) : [["input", raw_input] as const];
  const given = input.map(([name, value]) => ({ name, text: stringifyDetailValue(value) }));
  const told: Field[] = [];
  const diffs: Content["diffs"] = [];
  for (const item of content) {
    const known = readContentItem(item);
    if (known?.type === "diff" && known.oldText) {
      diffs.push(known);
      continue;
    }
    if (known?.type === "diff") told.push({ name: "path", text: known.path });
    const text = known?.type === "diff" ? known.newText : known?.text;
    told.push({ name: "content", text: text ?? stringifyDetailValue(item) });
  }
  // Agents tell much of it twice, but arguments that are equal are still several. A diff is no
  // second telling: it leaves out what stays.
  const known = new Set([...told.map(({ text }) => text), ...diffs.map(({ path }) => path)]);
  const news = given.filter(({ text }) => !known.has(text));
  const isTitleKnown = known.has(title) || news.some(({ text }) => text === title);
  const fields = [...(isTitleKnown ? [] : [{ name: "title", text: title }]), ...news, ...told];
  return { name: tool_kind, fields: fields.filter(({ text }) => text), diffs };
}

/**
 * All that the agent is about to do, for someone who has to allow it: nothing is cut off, summed up
 * or hidden, not even by a box of its own to scroll in, and no line runs out.
 */
export function WholeAction({ event }: { event: ActionEvent | AcpToolCallEvent }) {
  const { name, fields, diffs } =
    event.kind === "ACPToolCallEvent" ? readAcpCall(event) : readAction(event);
  return (
    <div
      data-testid="whole-action"
      className="border-border bg-surface flex flex-col gap-2 rounded-lg border p-3 text-xs"
    >
      <h2 className="text-muted font-mono">{name}</h2>
      <dl className="grid grid-cols-[auto_1fr] items-baseline gap-x-3 gap-y-1.5">
        {fields.map((field, index) => (
          <div key={index} className="contents">
            <dt className="text-muted">{field.name}</dt>
            <dd className="min-w-0">
              <RevealedBlock>{field.text}</RevealedBlock>
            </dd>
          </div>
        ))}
      </dl>
      {diffs.map(({ path, oldText, newText }, index) => (
        <div key={index} className="flex flex-col gap-1">
          {path && <RevealedBlock>{path}</RevealedBlock>}
          <InlineDiff oldText={oldText} newText={newText} maxLines={Infinity} />
        </div>
      ))}
    </div>
  );
}
