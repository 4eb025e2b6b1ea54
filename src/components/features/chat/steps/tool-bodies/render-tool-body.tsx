/*
 * Picks the component that shows a tool's details by the family of the tool. An action is shown by
 * itself, and an observation together with the action it answers, if known.
 */
import type { ActionEvent } from "@velquin/agent-server-client";
import type { ComponentType, ReactNode } from "react";
import type { UiEvent } from "#/types/conversation-event.ts";
import { isActionEvent, isObservationEvent } from "#/utils/conversations/event-guards.ts";
import { getToolFamily, type ToolFamily } from "#/utils/conversations/tool-families.ts";
import { BashToolBody } from "./bash-tool-body.tsx";
import { FileEditorToolBody } from "./file-editor-tool-body.tsx";
import { SearchToolBody } from "./search-tool-body.tsx";
import { SubagentTaskToolBody } from "./subagent-task-tool-body.tsx";
import type { ToolBodyProps } from "./tool-body-props.ts";

/**
 * A family that is missing here has no body. Adding one makes its actions and observations both
 * use the new component, so it must cope with either being absent.
 */
const TOOL_BODIES: Partial<Record<ToolFamily, ComponentType<ToolBodyProps>>> = {
  command: BashToolBody,
  edit: FileEditorToolBody,
  search: SearchToolBody,
  subagent: SubagentTaskToolBody,
};

/** None for tools whose details are a Markdown text. */
export function renderToolBody(event: UiEvent, action?: ActionEvent): ReactNode {
  if (isActionEvent(event)) {
    const Body = TOOL_BODIES[getToolFamily(event.action)];
    return Body && <Body action={event} />;
  }
  if (isObservationEvent(event)) {
    // The observation's own family decides, so the right body is found even without the action.
    const Body = TOOL_BODIES[getToolFamily(event.observation)];
    return Body && <Body action={action} observation={event} />;
  }
}
