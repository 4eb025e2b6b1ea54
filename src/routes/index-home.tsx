/*
 * Shows the home page, unless a pinned route redirects before it renders.
 */
import { redirect } from "react-router";
import { isAutomationsPath } from "#/manifests/automation-routes.ts";
import { readPinnedHomeRoute } from "#/stores/pinned-home-route.ts";

export { default } from "./home.tsx";

export async function clientLoader() {
  const route = readPinnedHomeRoute();
  // A pinned automations path counts only if those pages exist; any other redirects without that
  // import.
  if (!route || (isAutomationsPath(route) && !(await hasAutomationPages()))) return null;
  return redirect(route);
}

/** Only whoever has pinned them waits for what tells. */
const hasAutomationPages = async () =>
  (await import("#/manifests/automation-interface.ts")).hasAutomationInterface();
