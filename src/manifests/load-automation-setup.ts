import { hasAutomationInterface } from "./automation-interface.ts";
import { SETUP_REGISTRY } from "./setup-registry.ts";

/** Only ready-made automations with a form have such a page. */
export function loadAutomationSetup({ params }: { params: { automationId?: string } }) {
  const entry = SETUP_REGISTRY.findById(params.automationId ?? "");
  if (entry && hasAutomationInterface()) return { automationId: entry.id };
  throw new Response(null, { status: 404, statusText: "Not Found" });
}
