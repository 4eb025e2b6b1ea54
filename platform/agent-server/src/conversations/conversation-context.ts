import type { NoteDraft } from "../../../server-kit/src/files/draft-notes.ts";
import type { Logger } from "../../../server-kit/src/http/logger.ts";
import type { SecretBox } from "../../../server-kit/src/secrets/secret-box.ts";
import type { AgentProject } from "../agent/agent-project.ts";
import type { BrowserOptions } from "../agent/browser/start-browser.ts";
import type { SettingsForConversations } from "../settings/settings-store.ts";

/** What every conversation of this server shares. */
export type ConversationContext = {
  settings: SettingsForConversations;
  secrets: SecretBox;
  /** Where the user's own skills lie. */
  home: string;
  /** The extensions package, which brings the shipped skills. */
  extensionsPath: string | null;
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
  log: Logger;
};
