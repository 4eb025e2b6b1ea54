/*
 * Checks how a project and its conversations are condensed into a count, a flag and a latest
 * moment, and how the condensed projects are then ordered. The helpers build partial records whose
 * times differ only in the minute, so the expected order can be read off the numbers.
 */
import type {
  Project,
  ProjectConversation,
  ProjectConversations,
} from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import { sortProjectSummaries, summarizeProject } from "./use-project-summaries.ts";

/**
 * Takes one digit only: the 0 before it is fixed, so 10 would give no valid time.
 */
const at = (minute: number) => `2026-01-01T00:0${minute}:00`;
const open = (id: string, minute: number) => ({ id, updated_at: at(minute) }) as Project;
const member = (attention: ProjectConversation["attention"], minute: number) =>
  ({ attention, updated_at: at(minute) }) as ProjectConversation;
const answer = (
  coordinator: ProjectConversation | null,
  ...conversations: ProjectConversation[]
): ProjectConversations => ({ project_id: "", coordinator, conversations });

test("a project counts its coordinator too, and nothing that it hasn't heard of yet", () => {
  const summary = summarizeProject(
    open("a", 1),
    answer(member("asking", 2), member("needs_you", 5), member("working", 3), member("idle", 0)),
  );
  // The latest of the minutes 1, 2, 5, 3 and 0 is 5. The times carry no zone, and the added Z
  // expects them to be read as UTC.
  expect(summary).toMatchObject({
    needsYou: 2,
    working: true,
    lastActive: Date.parse(`${at(5)}Z`),
  });
  expect(summarizeProject(open("a", 1), undefined)).toMatchObject({
    needsYou: 0,
    working: false,
    lastActive: Date.parse(`${at(1)}Z`),
  });
});

test("projects that wait for the user come first, and those of the same moment keep their order", () => {
  // Minute 4 comes before 2 among those that wait, and both before "busy" with its 9.
  const summaries = [
    summarizeProject(open("busy", 9), answer(member("working", 9))),
    summarizeProject(open("asked early", 1), answer(null, member("asking", 2))),
    summarizeProject(open("silent", 0), undefined),
    summarizeProject(open("quiet", 0), undefined),
    summarizeProject(open("asked late", 1), answer(member("needs_you", 4))),
  ];
  expect(sortProjectSummaries(summaries).map(({ project }) => project.id)).toEqual([
    "asked late",
    "asked early",
    "busy",
    "silent",
    "quiet",
  ]);
});
