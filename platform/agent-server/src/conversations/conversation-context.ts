import type { UsageMetrics } from "@velquin/agent-server-client";
import type { NoteDraft } from "../../../server-kit/src/files/draft-notes.ts";
import type { Logger } from "../../../server-kit/src/http/logger.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import type { AgentSession, AgentTask, RunTask } from "../agent/agent-session.ts";
import type { AgentProject } from "../agent/agent-project.ts";
import type { BrowserOptions } from "../agent/browser/start-browser.ts";
import type { Plugins } from "../extensions/open-plugins.ts";
import type { SettingsForConversations } from "../settings/settings-store.ts";

/** The conversation whose agent has ordered a task. */
export type TaskPayer = {
  pay(usage: UsageMetrics): Promise<void>;
  /** In dollars since the task has begun, also for other things. */
  spent(): number;
};

/** What every conversation of this server shares. */
export type ConversationContext = {
  settings: SettingsForConversations;
  secrets: SecretBox;
  /** Where the user's own skills lie. */
  home: string;
  /** The extensions package, which brings the shipped skills. */
  extensionsPath: string | null;
  plugins: Pick<Plugins, "loadEnabledSkills" | "locateFile">;
  /** What agents browse with; null when they don't. */
  browser: BrowserOptions | null;
  /** The keys of the stack itself. */
  stackKeys: string[];
  /** The one among them with which agents call the automation backend. */
  automationKey: string | undefined;
  /** Matches the commands that could read one. */
  keyPlaces: RegExp;
  noteDraft: NoteDraft;
  projects: {
    /** Null for a conversation that is in none. */
    of(conversationId: string): AgentProject | null;
    /** Call it when an agent has ended its work, so that the coordinator learns of it. */
    onEnd(conversationId: string): void;
  };
  tasks: {
    /** For the agent of this session, whose conversation pays for it. */
    run(session: Omit<AgentSession, "skills">, task: AgentTask): ReturnType<RunTask>;
    /** Who pays for what a conversation costs; undefined when it does so itself. */
    payerOf(conversationId: string): TaskPayer | undefined;
  };
  log: Logger;
};
