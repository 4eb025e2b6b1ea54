/*
 * Shows its children as an extensions page, or leads elsewhere when resolveExtensionsPath gives
 * another path for a backend with unified agent profiles.
 */
import type { ReactNode } from "react";
import { Navigate, useLocation } from "react-router";
import { useUnifiedAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { resolveExtensionsPath } from "./extensions-nav-items.ts";
import { ExtensionsPage } from "./extensions-page.tsx";

type AgentPartRouteProps = {
  path: "/mcp" | "/skills";
  testId: string;
  isWide?: boolean;
  children: ReactNode;
};

/** A page for what most backends keep with their agents. There it leads to these. */
export function AgentPartRoute({ path, testId, isWide, children }: AgentPartRouteProps) {
  const hasUnifiedProfiles = useUnifiedAgentProfilesAvailable();
  const { search } = useLocation();
  const pathname = resolveExtensionsPath(path, { hasUnifiedProfiles });
  // The search goes along to the new path. With replace the old one leaves the history, where
  // going back to it would only redirect again.
  if (pathname !== path) return <Navigate to={{ pathname, search }} replace />;
  return (
    <ExtensionsPage testId={testId} isWide={isWide}>
      {children}
    </ExtensionsPage>
  );
}
