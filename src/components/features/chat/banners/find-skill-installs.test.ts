/*
 * Runs the search over made-up terminal outputs and checks which installs it finds and in what
 * order.
 */
import { expect, test } from "vitest";
import type { ConversationEvent } from "#/types/conversation-event.ts";
import { findSkillInstalls } from "./find-skill-installs.ts";

/**
 * The index becomes the event's id, so the expected ids below point at places in `outputs`.
 */
const toEvent = (text: string, index: number) =>
  ({
    id: String(index),
    kind: "ObservationEvent",
    source: "environment",
    tool_name: "terminal",
    tool_call_id: "call",
    action_id: "action",
    observation: { kind: "TerminalObservation", content: [{ type: "text", text }] },
  }) as unknown as ConversationEvent;

const installed = (skill: string, path: string) =>
  `✅ Successfully installed '${skill}' to ${path}`;

test("skills that the agent installs are found in what its commands print", () => {
  // The second has other lines around it and a Windows path. The third lies outside a skills
  // folder, the fourth has no workspace before it, and the fifth doesn't begin its line with the
  // mark.
  const outputs = [
    installed("lint", "/project/.agents/skills/lint"),
    `Cloning…\n${installed("test", "C:\\project\\.agents\\skills\\test\\")}\nDone`,
    installed("elsewhere", "/home/me/.config/elsewhere"),
    installed("rootless", "/.agents/skills/rootless"),
    `echo "${installed("quoted", "/project/.agents/skills/quoted")}"`,
    installed("lint", "/project/.agents/skills/lint"),
  ];
  // Output 0 is missing because output 5 repeats it, which also puts "lint" behind "test".
  expect(findSkillInstalls(outputs.map(toEvent))).toEqual([
    { eventId: "1", skillName: "test", workspacePath: "C:/project" },
    { eventId: "5", skillName: "lint", workspacePath: "/project" },
  ]);
});
