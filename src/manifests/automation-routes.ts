/** The addresses of the automation pages. Whoever publishes links to them has to name the same. */
export const MOUNTED_ROUTES = {
  list: "/automations",
  setup: "/automations/new/:automationId",
  detail: "/automations/:automationId",
  templates: "/automations/templates",
  events: "/automations/events",
} as const;

const substituteRouteParam = (pattern: string, id: string) =>
  pattern.replace(":automationId", () => encodeURIComponent(id));

export const automationListPath = (): string => MOUNTED_ROUTES.list;
export const automationTemplatesPath = (): string => MOUNTED_ROUTES.templates;
export const automationEventsPath = (): string => MOUNTED_ROUTES.events;
export const automationGitSyncPath = () => `${MOUNTED_ROUTES.list}/git-sync`;
export const automationSetupPath = (id: string) => substituteRouteParam(MOUNTED_ROUTES.setup, id);
export const automationDetailPath = (id: string) => substituteRouteParam(MOUNTED_ROUTES.detail, id);
/** Where an existing automation is changed. */
export const automationEditPath = (id: string) =>
  `${MOUNTED_ROUTES.list}/setup?automationId=${encodeURIComponent(id)}`;
/** Where a saved draft goes on. */
export const automationDraftPath = (id: string) =>
  `${MOUNTED_ROUTES.list}/setup?draftId=${encodeURIComponent(id)}`;

export const isAutomationsPath = (path: string): boolean =>
  path === MOUNTED_ROUTES.list || path.startsWith(`${MOUNTED_ROUTES.list}/`);
