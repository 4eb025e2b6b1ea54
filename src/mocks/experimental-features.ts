/*
 * Serves a list of feature switches and lets a PATCH set one by its key. The handlers and
 * `isMockFeatureEnabled` read the same objects in memory, so a change shows in the next listing
 * and the next check. It lasts until the module is loaded again.
 */
import type { ExperimentalFeature } from "@velquin/agent-server-client";
import { http, HttpResponse } from "msw";
import { refuse } from "./refuse.ts";

const features: ExperimentalFeature[] = [
  {
    key: "projects",
    label: "Projects",
    description: "Group conversations into projects led by a coordinator conversation.",
    enabled: true,
  },
  {
    key: "marketplace",
    label: "Marketplace",
    description: "Shows the Marketplace under Customize.",
    enabled: true,
  },
  {
    key: "conversation_reactions",
    label: "Conversation reactions",
    description: "The agent and you can react to messages with an emoji.",
    enabled: false,
  },
  {
    key: "factories",
    label: "Factories",
    description: "Group automations into factories.",
    enabled: true,
  },
];

/**
 * Gives the stored object, not a copy: the PATCH handler relies on this to change the list by
 * assignment.
 */
const find = (key: string) => features.find((feature) => feature.key === key);

/**
 * An unknown key counts as off, since `undefined === true` is false.
 */
export const isMockFeatureEnabled = (key: string) => find(key)?.enabled === true;

export const experimentalFeatureHandlers = [
  http.get("*/api/settings/experimental", () => HttpResponse.json(features)),
  http.patch<{ key: string }, { enabled?: boolean }>(
    "*/api/settings/experimental/:key",
    async ({ params, request }) => {
      const feature = find(params.key);
      if (!feature) return refuse(404, "Unknown feature");
      const { enabled } = await request.json();
      // A body without `enabled` switches the feature off.
      feature.enabled = Boolean(enabled);
      return HttpResponse.json(feature);
    },
  ),
];
