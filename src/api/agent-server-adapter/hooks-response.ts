/*
 * Turns a workspace's hook configuration, which is keyed by event, into a list that can be shown
 * in order. Events without matchers are left out, and a missing matcher or type is replaced by its
 * default, so readers need no fallback of their own.
 */
import { HOOK_EVENT_FIELDS, type HookConfig, HookType } from "@velquin/agent-server-client";

type HookMatcher = HookConfig[string][number];

/** A workspace's hooks as they are listed. */
export type HooksResponse = {
  hooks: {
    event_type: string;
    matchers: {
      matcher: string;
      hooks: (HookMatcher["hooks"][number] & { type: HookType })[];
    }[];
  }[];
};

export function emptyHooksResponse(): HooksResponse {
  return { hooks: [] };
}

/**
 * The order comes from `HOOK_EVENT_FIELDS`, and a key of the configuration that is not among them
 * is not listed.
 */
export function toHooksResponse(config: HookConfig | null | undefined): HooksResponse {
  if (!config) return emptyHooksResponse();
  return {
    hooks: HOOK_EVENT_FIELDS.filter((field) => config[field]?.length).map((field) => ({
      event_type: field,
      matchers: (config[field] ?? []).map(toListedMatcher),
    })),
  };
}

/**
 * A matcher without a pattern is listed as "*". Null prompts are left out entirely, while an empty
 * one is kept.
 */
function toListedMatcher({ matcher, hooks }: HookMatcher) {
  return {
    matcher: matcher ?? "*",
    hooks: hooks.map(({ type, command, prompt, system_prompt, timeout, async }) => ({
      type: type ?? HookType.COMMAND,
      command,
      ...(prompt != null && { prompt }),
      ...(system_prompt != null && { system_prompt }),
      timeout,
      async,
    })),
  };
}
