/*
 * Checks how titles are derived for actions, observations and ACP calls. Each table pairs an event
 * with the exact descriptor expected, so a change to a translation key, a length limit or the
 * order of preference shows up here. The builders make only the fields that the title code reads.
 */
import type { AcpToolCallEvent, ActionEvent, ObservationEvent } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  getActionTitleDescriptor,
  getObservationTitleDescriptor,
  stripAcpTitleVerb,
} from "./title-descriptor.ts";

/**
 * `fields` go into the action record and `event` beside it, where it can add a summary or replace
 * the empty tool name. The cast allows the remaining fields to be left out.
 */
const action = (kind: string, fields: object = {}, event: object = {}) =>
  ({ tool_name: "", action: { kind, ...fields }, ...event }) as ActionEvent;
const observation = (kind: string, fields: object = {}, tool = "") =>
  ({ tool_name: tool, observation: { kind, ...fields } }) as ObservationEvent;

/**
 * Longer than the 80 characters a command may have in a title, so the first case expects 80 of
 * them and "...".
 */
const command = "x".repeat(100);
/**
 * The outer blanks and the line break must go: the expected title is "Run the tests".
 */
const summary = " Run the\n tests ";

// The same command appears with and without a summary to show that the summary wins. The `think:
// {` summary is a serialized call and must be ignored in favour of the kind. A kind without a case
// of its own ends up as its name in capitals.
test.each([
  [
    action("TerminalAction", { command }),
    { key: "ACTION_MESSAGE$RUN", values: { command: `${"x".repeat(80)}...` } },
  ],
  [action("TerminalAction", { command }, { summary }), "Run the tests"],
  [
    action("ThinkAction", {}, { summary: 'think: {"thought": 1}' }),
    { key: "ACTION_MESSAGE$THINK" },
  ],
  [
    action("SaveProjectFileAction", { path: "out/report.md" }),
    { label: "PROJECTS$FILES", subject: "report.md" },
  ],
  [
    action("ReadConversationAction", { conversation_id: "1" }),
    { label: "AUTOMATION_SETUP$VIEW_CONVERSATION", subject: { conversationId: "1" } },
  ],
  [action("ClientAction_tavrel_ui_control"), "TAVRELUI"],
  [action("AskUserForConversationAction"), "ASKUSERFORCONVERSATION"],
  [
    action("AnyAction", { profile_name: " eyes " }, { tool_name: "inspect_image_with_vision" }),
    "Describing image with eyes",
  ],
])("an action is named by its summary or its kind: %#", (event, title) => {
  expect(getActionTitleDescriptor(event)).toEqual(title);
});

// The second column is the action that was answered, if there is one. Its summary comes before the
// observation's kind, and its URL supplies the pull request's subject. In the last case the blank
// endpoint is skipped and the model is named instead.
test.each([
  [observation("TerminalObservation"), action("TerminalAction", {}, { summary }), "Run the tests"],
  [
    observation("FileEditorObservation", { command: "view", path: "a.ts" }),
    action("FileEditorAction"),
    { key: "OBSERVATION_MESSAGE$READ", values: { path: "a.ts" } },
  ],
  [
    observation("SwitchLLMObservation", { profile_name: "large", is_error: true }),
    undefined,
    { key: "MODEL$SWITCH_FAILED", values: { name: "large" } },
  ],
  [
    observation("ReportPullRequestObservation"),
    action("ReportPullRequestAction", { url: "https://github.com/acme/app/pull/12" }),
    { label: "COMMON$PULL_REQUEST", subject: "acme/app#12" },
  ],
  [observation("ClientToolObservation", {}, "other"), undefined, "CLIENTTOOL"],
  [
    observation("ClientToolObservation", {}, "automation_form_update"),
    undefined,
    { key: "AUTOMATION_SETUP$TITLE" },
  ],
  [
    observation("ClientToolObservation", {}, "request_secret"),
    undefined,
    { key: "OBSERVATION_MESSAGE$REQUEST_SECRET" },
  ],
  [
    observation("VisionInspectObservation", { model: "m", endpoint: " " }),
    undefined,
    "Describing image with m",
  ],
])("an observation is named like its action or by its kind: %#", (event, answered, title) => {
  expect(getObservationTitleDescriptor(event, answered)).toEqual(title);
});

// "Readme.md" keeps its beginning because no whitespace follows "Read", and a search call keeps
// "Read" because that kind has no verbs listed.
test.each([
  ["read", "Read  src/a.ts", "src/a.ts"],
  ["read", "Readme.md", "Readme.md"],
  ["fetch", "WebFetch example.com", "example.com"],
  ["search", "Read a.ts", "Read a.ts"],
])("a %s call titled %j is about %j", (tool_kind, title, subject) => {
  expect(stripAcpTitleVerb({ tool_kind, title } as AcpToolCallEvent)).toBe(subject);
});
