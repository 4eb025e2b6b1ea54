import { PRODUCT_URL } from "./distribution.ts";

export const DOCUMENTATION_URL: string =
  import.meta.env.VITE_DOCUMENTATION_URL || "https://docs.velquin.example";

/** Lists the keys for the product's own language models. */
export const CLOUD_API_KEYS_URL = `${PRODUCT_URL.PRODUCTION}/settings/api-keys`;
export const API_KEY_GUIDE_URL = `${DOCUMENTATION_URL}/usage/local-setup#getting-an-api-key`;

/** Lets anybody join the users' Slack. */
export const SLACK_INVITE_URL: string =
  import.meta.env.VITE_SLACK_INVITE_URL || "https://slack.velquin.example";
