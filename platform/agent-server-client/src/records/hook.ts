export const HookType = { COMMAND: "command", PROMPT: "prompt", AGENT: "agent" } as const;
export type HookType = (typeof HookType)[keyof typeof HookType];

/** The events of a conversation that can run hooks, in the order in which they are shown. */
export const HOOK_EVENT_FIELDS = [
  "pre_tool_use",
  "post_tool_use",
  "user_prompt_submit",
  "session_start",
  "session_end",
  "stop",
] as const;

type HookAction = {
  type?: HookType;
  command: string;
  prompt?: string;
  system_prompt?: string;
  timeout?: number;
  async?: boolean;
};
/** By event field. */
export type HookConfig = Record<string, { matcher?: string; hooks: HookAction[] }[]>;
