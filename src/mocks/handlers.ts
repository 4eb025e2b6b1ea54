import { http, passthrough } from "msw";
import { accountHandlers } from "./account.ts";
import { agentProfileHandlers } from "./agent-profiles.ts";
import { automationHandlers } from "./automations.ts";
import { cloudProxyHandlers } from "./cloud-proxy.ts";
import { conversationHandlers } from "./conversations.ts";
import { deploymentHandlers } from "./deployment.ts";
import { experimentalFeatureHandlers } from "./experimental-features.ts";
import { fileHandlers } from "./files.ts";
import { gitHandlers } from "./git.ts";
import { llmCatalogueHandlers } from "./llm-catalogue.ts";
import { llmProfileHandlers } from "./llm-profiles.ts";
import { llmSubscriptionHandlers } from "./llm-subscription.ts";
import { metaProfileHandlers } from "./meta-profiles.ts";
import { projectHandlers } from "./projects.ts";
import { pullRequestHandlers } from "./pull-requests.ts";
import { secretHandlers } from "./secrets.ts";
import { settingsHandlers } from "./settings.ts";
import { tavrelExtensionHandlers } from "./tavrel-extensions.ts";
import { workspaceHandlers } from "./workspaces.ts";

/** The first that answers a request wins. What none answers goes to the network. */
export const handlers = [
  // The development server's own files: some are named as what a server answers.
  http.get("/src/*", () => passthrough()),
  ...fileHandlers,
  ...secretHandlers,
  ...agentProfileHandlers,
  ...gitHandlers,
  ...settingsHandlers,
  ...llmCatalogueHandlers,
  ...llmSubscriptionHandlers,
  ...llmProfileHandlers,
  ...deploymentHandlers,
  ...conversationHandlers,
  ...cloudProxyHandlers,
  ...accountHandlers,
  ...automationHandlers,
  ...metaProfileHandlers,
  ...workspaceHandlers,
  ...tavrelExtensionHandlers,
  ...experimentalFeatureHandlers,
  ...pullRequestHandlers,
  ...projectHandlers,
];
