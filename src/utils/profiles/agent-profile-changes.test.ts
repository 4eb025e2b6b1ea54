import type { AgentProfile, AgentProfileDraft } from "@velquin/agent-server-client";
import { DEFAULT_ENABLED_SKILL_NAMES } from "@velquin/extensions/skills";
import { expect, test } from "vitest";
import {
  llmProfileMirrored,
  llmProfileRefReplaced,
  mcpServerRefRemoved,
  mcpServerRefRenamed,
  metaProfileRefCleared,
} from "./agent-profile-changes.ts";
import { mergeAgentProfileSaveInput } from "./merge-agent-profile-save-input.ts";

const velquin = {
  llm_profile_ref: "a",
  available_llm_profile_refs: ["a", "b"],
  mcp_server_refs: null,
  meta_profile_ref: "router",
};

test.each([
  [llmProfileMirrored("a"), null],
  [llmProfileMirrored("b"), { llm_profile_ref: "b" }],
  [llmProfileMirrored("c"), { llm_profile_ref: "c", available_llm_profile_refs: ["a", "b", "c"] }],
  [llmProfileRefReplaced("c", "a"), null],
  [llmProfileRefReplaced("b", "a"), { available_llm_profile_refs: ["a"] }],
  [mcpServerRefRenamed("a", "b"), null],
  [mcpServerRefRemoved("a"), null],
  [metaProfileRefCleared("other"), null],
  [
    metaProfileRefCleared("router"),
    { meta_profile_ref: null, enable_classify_and_switch_llm_tool: false },
  ],
])("change %# asks for what differs", (change, patch) => {
  expect(change({ agent_kind: "velquin", ...velquin } as unknown as AgentProfile)).toEqual(patch);
  // Another agent has none of these fields, and a save that brings them is refused.
  expect(change({ agent_kind: "acp", mcp_server_refs: null } as AgentProfile)).toBeNull();
});

const stored = { id: "1", name: "mine", revision: 3, agent_kind: "velquin", persona: "kind" };

test.each<[edited: AgentProfileDraft, saved: object]>([
  [
    { agent_kind: "velquin", agent: "X" },
    { agent_kind: "velquin", persona: "kind", agent: "X" },
  ],
  [
    { agent_kind: "acp", acp_server: "codex" },
    { agent_kind: "acp", acp_server: "codex" },
  ],
])("the edit %j is saved with what it leaves out", (edited, saved) => {
  expect(mergeAgentProfileSaveInput(stored as AgentProfile, edited)).toEqual(saved);
});

test("a new agent starts with the default skills, not with all", () => {
  expect(mergeAgentProfileSaveInput(null, { agent_kind: "velquin" })).toEqual({
    agent_kind: "velquin",
    public_skills: DEFAULT_ENABLED_SKILL_NAMES,
  });
});
