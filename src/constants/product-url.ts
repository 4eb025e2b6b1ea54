import { PRODUCT_URL } from "./distribution.ts";

export const DOCUMENTATION_URL: string =
  import.meta.env.VITE_DOCUMENTATION_URL || "https://docs.velquin.example";

export const DEFAULT_VELQUIN_CLOUD_HOST = PRODUCT_URL.PRODUCTION;

/** Lists the keys for the product's own language models. */
export const CLOUD_API_KEYS_URL = `${PRODUCT_URL.PRODUCTION}/settings/api-keys`;
export const API_KEY_GUIDE_URL = `${DOCUMENTATION_URL}/usage/local-setup#getting-an-api-key`;

/** Lets anybody join the users' Slack. */
export const SLACK_INVITE_URL: string =
  import.meta.env.VITE_SLACK_INVITE_URL || "https://slack.velquin.example";

/** Compares the cloud with what users can run by themselves. */
export const DEPLOYMENT_OPTIONS_URL = `${DOCUMENTATION_URL}/introduction`;
export const LOCAL_AGENT_SERVER_DOCS_URL = `${DOCUMENTATION_URL}/development#alternative-workflows`;
export const REMOTE_AGENT_SERVER_DOCS_URL = `${DOCUMENTATION_URL}/self-hosting`;
export const BUILD_APPS_DOCS_URL = `${DOCUMENTATION_URL}/apps`;
export const AUTOMATION_EXPORT_FORMAT_DOCS_URL = `${DOCUMENTATION_URL}/velquin/usage/agent-tavrel/managing-automations#exported-file-format`;
