/** Names the step whose tour starts as soon as the page is open. */
export const SETUP_TOUR_QUERY_PARAM = "setup_tour";

/** A page of the cloud's own web app. */
export function buildCloudGuideUrl(
  host: string,
  path: string,
  orgId: string | null,
  stepId: string | null,
): string {
  const query = new URLSearchParams();
  if (orgId) query.set("org", orgId);
  if (stepId) query.set(SETUP_TOUR_QUERY_PARAM, stepId);
  return `${host.replace(/\/+$/, "")}${path}${query.size > 0 ? "?" : ""}${query}`;
}
