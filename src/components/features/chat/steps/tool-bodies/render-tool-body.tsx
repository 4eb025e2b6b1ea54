import type { ActionEvent } from "@velquin/agent-server-client";
import type { ComponentType, ReactNode } from "react";
import type { UiEvent } from "#/types/conversation-event.ts";
import { isActionEvent, isObservationEvent } from "#/utils/conversations/event-guards.ts";
import { BashToolBody } from "./bash-tool-body.tsx";
import { FileEditorToolBody } from "./file-editor-tool-body.tsx";
import { SearchToolBody } from "./search-tool-body.tsx";
import { SubagentTaskToolBody } from "./subagent-task-tool-body.tsx";
import type { ToolBodyProps } from "./tool-body-props.ts";

/** By what "…Action" and "…Observation" have in common. */
const TOOL_BODIES: ReadonlyMap<string, ComponentType<ToolBodyProps>> = new Map([
  ["ExecuteBash", BashToolBody],
  ["Terminal", BashToolBody],
  ["FileEditor", FileEditorToolBody],
  ["StrReplaceEditor", FileEditorToolBody],
  ["Grep", SearchToolBody],
  ["Glob", SearchToolBody],
  ["Task", SubagentTaskToolBody],
]);

const findBody = (kind: string) => TOOL_BODIES.get(kind.replace(/(Action|Observation)$/, ""));

/** None for tools whose details are a Markdown text. */
export function renderToolBody(event: UiEvent, action?: ActionEvent): ReactNode {
  if (isActionEvent(event)) {
    const Body = findBody(event.action.kind);
    return Body && <Body action={event} />;
  }
  if (isObservationEvent(event)) {
    const Body = findBody(event.observation.kind);
    return Body && <Body action={action} observation={event} />;
  }
}
