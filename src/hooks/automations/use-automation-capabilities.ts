import { useQuery } from "@tanstack/react-query";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { automationCapabilitiesQuery } from "./automation-capabilities-query.ts";

/** What the active deployment can do with automations. */
export function useAutomationCapabilities({ enabled = true } = {}) {
  return useQuery({ ...automationCapabilitiesQuery(useActiveBackend()), enabled });
}
