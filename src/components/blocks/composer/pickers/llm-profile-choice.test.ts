/*
 * Pins down which LLM profiles are offered, before and within a conversation, and which one is
 * current when the sources disagree. The helpers build a small world of two profiles, a router
 * with a route to each and a conversation of which nothing is known; a case overrides only the
 * fields that it is about.
 */
import type { AgentProfile, ModelRouter } from "@velquin/agent-server-client";
import { expect, test } from "vitest";
import {
  type ConversationModel,
  findCurrentProfileName,
  getConversationProfiles,
  getHomeProfiles,
} from "./llm-profile-choice.ts";

/**
 * The model follows from the name, so "large" has "large model", and a case can give one and
 * expect the other.
 */
const profile = (name: string, model = `${name} model`) => ({
  name,
  model,
  base_url: null,
  api_key_set: true,
});
/**
 * With "fast" as the active one, an expected "large" can't come from falling back to it.
 */
const source = { profiles: [profile("fast"), profile("large")], active_profile: "fast" };
/**
 * In auto mode and without a last_route_name, it names no current route.
 */
const router = (fields: Partial<ModelRouter> = {}): ModelRouter => ({
  enabled: true,
  routes: ["fast", "large"].map((name) => ({ name, profile_name: name, model: `${name} model` })),
  selection: { mode: "auto" },
  ...fields,
});
/**
 * The last route stays "fast", so a result of "large" proves that the manual one goes first.
 */
const manually = (name: string) =>
  router({ selection: { mode: "manual", manual_route_name: name }, last_route_name: "fast" });

/**
 * Record and router count as up to date unless a case says otherwise.
 */
const conversation = (known: Partial<ConversationModel>): ConversationModel => ({
  chosen: null,
  model: null,
  activeProfile: null,
  isRecordSettled: true,
  launchedProfile: null,
  router: null,
  isRouterSettled: true,
  ...known,
});

const names = (profiles: { name: string }[]) => profiles.map(({ name }) => name);

test("an agent keeps to the LLM profiles that it may use", () => {
  const agent = { agent_kind: "velquin", llm_profile_ref: "large" } as AgentProfile;
  const allowed = (available: "all" | string[]) =>
    names(
      getHomeProfiles(source, { ...agent, available_llm_profile_refs: available } as AgentProfile),
    );
  expect(allowed("all")).toEqual(["fast", "large"]);
  // The agent's own llm_profile_ref is offered even when the list is empty.
  expect(allowed([])).toEqual(["large"]);
});

// In the first case four routes leave two: " gone " is trimmed, the second "large" is a duplicate
// and the empty name is skipped.
test.each([
  {
    what: "each route once, also one without a profile",
    known: {
      router: router({
        routes: ["large", " gone ", "large", ""].map((name) => ({ name, profile_name: name })),
      }),
    },
    shown: ["large", "gone"],
  },
  { what: "the profile of its model", known: { model: "large model" }, shown: ["large"] },
  {
    what: "its model under the name that it has there",
    known: { model: "unlisted", activeProfile: "fast" },
    shown: ["fast"],
  },
  { what: "the active one when nothing is known", known: {}, shown: ["fast"] },
])("a conversation offers $what", ({ known, shown }) => {
  expect(names(getConversationProfiles(source, conversation(known)))).toEqual(shown);
});

// The second and third cases differ only in isRouterSettled: "fast" overrules the chosen "large"
// only once the router has settled.
test.each([
  { what: "what the user has chosen by hand", known: { router: manually("large") }, is: "large" },
  {
    what: "a choice until the router's answer is there",
    known: { chosen: "large", router: manually("fast"), isRouterSettled: false },
    is: "large",
  },
  {
    what: "the router's answer against an older choice",
    known: { chosen: "large", router: manually("fast") },
    is: "fast",
  },
  {
    what: "the record's model against an older choice",
    known: { chosen: "large", model: "fast model", router: router() },
    is: "fast",
  },
  {
    what: "the record's profile while its model is read again",
    known: { activeProfile: "large", model: "fast model", isRecordSettled: false },
    is: "large",
  },
  { what: "nothing for a model that isn't offered", known: { model: "unlisted" }, is: null },
])("the current profile is $what", ({ known, is }) => {
  // Never switching here, since a switch under way would return the choice unchecked.
  expect(findCurrentProfileName(source.profiles, conversation(known), false)).toBe(is);
});
