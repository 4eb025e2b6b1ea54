import { I18nKey } from "#/i18n/declaration.ts";
import { toAgentSectionSearch } from "#/utils/extensions/agent-section-address.ts";

/** A page of the cloud's own web app, or one of this app. */
export type SetupDestination =
  { kind: "cloud"; path: string; withOrg: boolean } | { kind: "tavrel"; path: string };

export type SetupStep = {
  id: string;
  labelKey: I18nKey;
  /** Under which name the cloud counts it as done. The other kind of step is never counted. */
  completion: "org_llm" | "git_provider" | "automation" | "mcp_server" | "invite" | "optional";
  destination: SetupDestination;
};

/** What the cloud says of each step, by its completion name. */
export type SetupProgress = Readonly<Record<string, unknown>> | null;

/** Leads on to the default agent where the agents have the servers. */
const MCP_SERVERS: SetupDestination = {
  kind: "tavrel",
  path: `/mcp${toAgentSectionSearch("mcp")}`,
};

/** How a super admin sets a new cloud up, in this order. */
export const SUPER_ADMIN_SETUP_STEPS: readonly SetupStep[] = [
  {
    id: "add-llm",
    labelKey: I18nKey.ONBOARDING$SETUP_GUIDE_STEP_LLM,
    completion: "org_llm",
    destination: { kind: "cloud", path: "/settings/org-defaults", withOrg: true },
  },
  {
    id: "connect-git",
    labelKey: I18nKey.ONBOARDING$SETUP_GUIDE_STEP_GIT,
    completion: "git_provider",
    destination: MCP_SERVERS,
  },
  {
    id: "first-automation",
    labelKey: I18nKey.ONBOARDING$SETUP_GUIDE_STEP_AUTOMATION,
    completion: "automation",
    destination: { kind: "tavrel", path: "/automations/templates" },
  },
  {
    id: "add-integration",
    labelKey: I18nKey.ONBOARDING$SETUP_GUIDE_STEP_INTEGRATION,
    completion: "mcp_server",
    destination: MCP_SERVERS,
  },
  {
    id: "invite-users",
    labelKey: I18nKey.ONBOARDING$SETUP_GUIDE_STEP_INVITE,
    completion: "invite",
    destination: { kind: "cloud", path: "/settings/org-members", withOrg: true },
  },
  {
    id: "optional-saml",
    labelKey: I18nKey.ONBOARDING$SETUP_GUIDE_STEP_SAML,
    completion: "optional",
    destination: { kind: "cloud", path: "/super-admin/auth-providers", withOrg: false },
  },
];

export const REQUIRED_SETUP_STEPS = SUPER_ADMIN_SETUP_STEPS.filter(
  ({ completion }) => completion !== "optional",
);

export function isSetupStepDone({ completion }: SetupStep, progress: SetupProgress): boolean {
  return completion !== "optional" && progress?.[completion] === true;
}

/** Null when nothing that counts is left. */
export function getNextSetupStep(progress: SetupProgress): SetupStep | null {
  return REQUIRED_SETUP_STEPS.find((step) => !isSetupStepDone(step, progress)) ?? null;
}
