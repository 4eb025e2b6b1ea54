import type { AppConversation } from "@velquin/agent-server-client";
import { paginationConversation } from "./pagination-conversation.ts";

type Organization = {
  id: string;
  name: string;
  is_personal: boolean;
  is_visible?: boolean;
  enable_shared_conversation_discovery?: boolean;
  is_suspended?: boolean;
};

type Membership = {
  org_id: string;
  user_id: string;
  role: "owner" | "admin" | "member";
  permissions?: string[];
  email?: string;
  is_suspended?: boolean;
};

export type Repository = {
  id: string;
  full_name: string;
  git_provider: string;
  git_provider_id?: string;
  main_branch: string;
  is_public: boolean;
  branches: string[];
};

export type WorklogEntry = {
  id: string;
  author: { kind: "automation" | "user"; name?: string; id?: string };
  created_at: string;
  content_type: "json" | "markdown";
  title?: string;
  body: string;
};

/** What has been done in a factory, the newest entry first. */
export type Worklog = { slug: string; name: string; is_default: boolean; entries: WorklogEntry[] };

/** What a test may lay over; the rest of the cloud's memory belongs to its routes. */
export type CloudState = {
  organizations: Organization[];
  current_org_id: string | null;
  /** The user's membership in each organisation. */
  me: Record<string, Membership>;
  /** What this instance offers. */
  config: Record<string, unknown>;
  /** Those of the runtime when it is absent. */
  capabilities?: string[];
  conversations: Record<string, Partial<AppConversation>>;
  sandboxes: Record<string, Record<string, unknown>>;
  /** By the factory whose automations write them. */
  worklogs: Record<string, Worklog[]>;
  git_providers: unknown[];
  repositories: Repository[];
  /** Beside git hosts, what the user has connected. */
  services: { slack: boolean; jira: boolean };
  relay: { available: boolean; git_provider_id: number | null };
  /** How far a super admin has come with setting the instance up. */
  setup: {
    guide_org_id: string | null;
    guide_dismissed: boolean;
    guide_steps: Record<string, boolean> | null;
  };
};

export const USER_ID = "org-1";

const PERMISSIONS = [
  "edit_org_settings",
  "manage_super_admins",
  "view_automations",
  "manage_automations",
];

const membership = (org_id: string): Membership => ({
  org_id,
  user_id: USER_ID,
  role: "owner",
  permissions: PERMISSIONS,
  email: "user@velquin.example",
});

const repository = (
  id: string,
  git_provider: string,
  full_name: string,
  branches: string[],
  is_public = true,
): Repository => ({
  id,
  full_name,
  git_provider,
  main_branch: branches[0] ?? "main",
  is_public,
  branches,
});

export const firstState = (): CloudState => ({
  organizations: [
    // The organisation whose id is the user's own is the personal workspace.
    { id: "org-1", name: "Mock Org", is_personal: true },
    { id: "org-2", name: "Mock Team", is_personal: false },
  ],
  current_org_id: "org-1",
  me: { "org-1": membership("org-1"), "org-2": membership("org-2") },
  config: {
    providers_configured: ["github", "gitlab"],
    slack_enabled: false,
    feature_flags: {
      deployment_mode: "cloud",
      enable_oauth_v2_login: true,
      enable_unified_agent_profiles: true,
      enable_factories: true,
      enable_tavrel_apps: true,
    },
  },
  conversations: { [paginationConversation.id]: paginationConversation },
  sandboxes: {},
  worklogs: {},
  git_providers: [
    {
      id: 1,
      title: "GitHub",
      provider_type: "github",
      connected: false,
      needs_reconnect: false,
    },
  ],
  repositories: [
    repository("1", "github", "velquin-samples/website", ["main", "redesign", "fix/menu"]),
    repository("2", "github", "mock-team/service", ["trunk", "next"], false),
    repository("3", "gitlab", "mock-team/tools/deploy", ["main"], false),
  ],
  services: { slack: false, jira: false },
  relay: { available: true, git_provider_id: null },
  setup: { guide_org_id: null, guide_dismissed: false, guide_steps: null },
});
