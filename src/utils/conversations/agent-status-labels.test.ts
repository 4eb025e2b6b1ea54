/*
 * Pins which label wins when the connection, the agent and the start task each say something else.
 * Every row spreads a settled state and changes only what it is about.
 */
import { expect, test } from "vitest";
import { I18nKey } from "#/i18n/declaration.ts";
import type { WebsocketConnectionState } from "#/types/websocket-connection-state.ts";
import { getStatusMessageKey } from "./agent-status-labels.ts";

const usual = {
  connection: "OPEN" as WebsocketConnectionState,
  status: "idle" as string | null,
  task: null as string | null,
  subTask: null as string | null,
  hasConnected: true,
};

// A task that is being set up and a paused agent both win over a closed connection. A closed
// connection reads as reconnecting or disconnected depending on hasConnected. "as const" keeps
// values such as "CLOSED" from widening to string, which the parameter wouldn't take.
test.each([
  { ...usual, label: I18nKey.AGENT_STATUS$WAITING_FOR_TASK },
  { ...usual, status: "running", label: I18nKey.AGENT_STATUS$RUNNING_TASK },
  { ...usual, status: "stuck", label: I18nKey.CHAT_INTERFACE$AGENT_ERROR_MESSAGE },
  { ...usual, status: "of a newer server", label: I18nKey.CHAT_INTERFACE$AGENT_ERROR_MESSAGE },
  { ...usual, status: null, subTask: "ERROR", label: I18nKey.AGENT_STATUS$ERROR_OCCURRED },
  {
    ...usual,
    connection: "CLOSED",
    task: "SETTING_UP_SKILLS",
    label: I18nKey.STATUS$SETTING_UP_SKILLS,
  },
  { ...usual, connection: "CLOSED", status: "paused", label: I18nKey.CHAT_INTERFACE$STOPPED },
  { ...usual, connection: "CONNECTING", label: I18nKey.CHAT_INTERFACE$RECONNECTING },
  {
    ...usual,
    connection: "CONNECTING",
    hasConnected: false,
    label: I18nKey.CHAT_INTERFACE$CONNECTING,
  },
  {
    ...usual,
    connection: "CLOSED",
    hasConnected: false,
    label: I18nKey.CHAT_INTERFACE$DISCONNECTED,
  },
] as const)(
  "$status, $connection, task $task: $label",
  ({ connection, status, task, subTask, hasConnected, label }) => {
    expect(getStatusMessageKey(connection, status, task, subTask, hasConnected)).toBe(label);
  },
);
