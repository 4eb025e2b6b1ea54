/*
 * Finds what is wrong with the draft of an automation and returns it as a list, empty when there
 * is nothing. checkDraft joins three parts: the request's own schema, the trigger and the factory.
 * The last two also ask the store, for webhooks and factories, so the same draft can get another
 * answer later.
 */
import { eventKeysOf } from "./begin-run.ts";
import type { Context } from "./context.ts";
import { matchesGlob } from "./matches-glob.js";
import { check, problemsOf } from "./read-checked.ts";
import { CheckedTrigger, NO_TRIGGER, PromptRequest, ScriptRequest } from "./requests.ts";
import type { ValidationError } from "./store/keep-drafts.ts";

/** The events of the sources that everybody knows. Those of others are their owner's business. */
const KNOWN_SOURCES: Record<string, { name: string; events: string[] }> = {
  github: {
    name: "GitHub",
    events: [
      "check_run",
      "check_suite",
      "issue_comment",
      "issues",
      "pull_request_review",
      "pull_request",
      "push",
      "release",
      "status",
      "workflow_run",
    ],
  },
  jira_dc: {
    name: "Jira Data Center",
    events: [
      "comment_created",
      "comment_deleted",
      "comment_updated",
      "jira:issue_created",
      "jira:issue_deleted",
      "jira:issue_updated",
    ],
  },
  bitbucket_data_center: {
    name: "Bitbucket Data Center",
    events: [
      "pr:comment:added",
      "pr:comment:deleted",
      "pr:comment:edited",
      "pr:declined",
      "pr:deleted",
      "pr:from_ref_updated",
      "pr:merged",
      "pr:modified",
      "pr:opened",
      "pr:reviewer:approved",
      "pr:reviewer:needs_work",
      "pr:reviewer:unapproved",
      "repo:comment:added",
      "repo:comment:deleted",
      "repo:comment:edited",
      "repo:refs_changed",
    ],
  },
};

/** What speaks against a trigger. One that is still missing is no problem. */
export function checkTrigger({ store }: Context, received: unknown): ValidationError[] {
  if (received == null) return [];
  const parsed = check(CheckedTrigger, received);
  // Fields are named from within the trigger, so they get its name in front: `schedule` becomes
  // `trigger.schedule`. A null field means the trigger as a whole.
  if (!parsed.success) {
    return problemsOf(parsed.error).map((problem) => ({
      ...problem,
      field: problem.field === null ? "trigger" : `trigger.${problem.field}`,
    }));
  }
  const trigger = parsed.data;
  if (trigger.type !== "event") return [];
  const id = trigger.source || "github";
  // Without hasOwn, a source called `constructor` would find what every object inherits.
  const source = Object.hasOwn(KNOWN_SOURCES, id) ? KNOWN_SOURCES[id] : undefined;
  // Its owner may have set up a source of the same name, which sends what it likes.
  if (!source || store.webhooks.findBySource(id)) return [];
  // Keeps the keys that match none of the source's events, so there is one problem for each such
  // key.
  return eventKeysOf(trigger.on)
    .filter((key) => {
      // For GitHub only the part before the first dot counts: `pull_request.opened` is looked up
      // as `pull_request`. Keys of the other sources are compared whole.
      const wanted = id === "github" ? key.replace(/\..*/s, "") : key;
      return !source.events.some((event) => matchesGlob(event, wanted));
    })
    .map((key) => ({
      field: "trigger.on",
      code: "event_type_not_delivered",
      message: `This deployment cannot parse '${key}' events from ${source.name}.`,
    }));
}

/**
 * A missing id is fine. One that isn't a string is refused without asking the store, with the same
 * message as an id that isn't found.
 */
export function checkFactory({ store }: Context, id: unknown): ValidationError[] {
  if (id == null || (typeof id === "string" && store.factories.find(id))) return [];
  const message = "This factory doesn't exist any more. Choose another one.";
  return [{ field: "factory_id", code: "value_error", message }];
}

/** What would keep the automation from being made. */
export function checkDraft(
  context: Context,
  endpoint: string,
  draft: Record<string, unknown>,
): ValidationError[] {
  // Every endpoint other than `/v1` is checked as a prompt request.
  const request = endpoint === "/v1" ? ScriptRequest : PromptRequest;
  // The draft's own trigger is replaced here, so that its problems come from checkTrigger alone.
  const parsed = check(request, { ...draft, trigger: NO_TRIGGER });
  const problems = parsed.success ? [] : problemsOf(parsed.error);
  return [
    ...problems,
    ...checkTrigger(context, draft.trigger),
    ...checkFactory(context, draft.factory_id),
  ];
}
