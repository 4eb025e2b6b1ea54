/*
 * These tests pin when a conversation may become a project, how its project link is checked
 * against a list, and the id and title that reach the coordinator's first message.
 */
import type { Project } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  buildTurnIntoProjectMessage,
  canTurnIntoProject,
  getConversationProjectId,
} from "./source-conversation.ts";

/**
 * Mixed case and dashes are deliberate: the tests derive the lower-case, dashless form from it, so
 * they fail if ids are compared or written without normalising.
 */
const ID = "0F0D2A34-5b6c-4d7e-8f90-a1b2c3d4e5f6";

test.each([
  [{ tags: { project: ID }, sandbox_status: null }, false],
  [{ tags: { archived: "true" }, sandbox_status: null }, false],
  [{ tags: {}, sandbox_status: "MISSING" }, false],
  [{ tags: { turnedintoproject: ID }, sandbox_status: "PAUSED" }, true],
] as const)("%j can become a project: %s", (conversation, can) => {
  expect(canTurnIntoProject(conversation)).toBe(can);
});

test("a conversation has its project until a list of projects lacks it", () => {
  const turned = { tags: { turnedintoproject: ID.toLowerCase().replaceAll("-", "") } };
  const id = turned.tags.turnedintoproject;
  expect(getConversationProjectId(turned, undefined)).toBe(id);
  expect(getConversationProjectId(turned, [{ id: ID } as Project])).toBe(id);
  // An empty list is a known answer that lacks the project, while undefined above means there is
  // no list to check against.
  expect(getConversationProjectId(turned, [])).toBeNull();
  expect(getConversationProjectId({ tags: {} }, undefined)).toBeNull();
});

test("the coordinator is told where to read", () => {
  const message = buildTurnIntoProjectMessage({ id: ID, title: "A [new] `plan`" });
  const id = ID.toLowerCase().replaceAll("-", "");
  expect(message).toContain(`the conversation [A new plan](conversation:${id}).] Read`);
  expect(message).toContain(`by its id, ${id}, for`);
});
