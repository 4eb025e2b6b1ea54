/*
 * Sends the user on from the bare "Customize" address, or shows the list of pages in a compact
 * window.
 */
import { Navigate } from "react-router";
import { useUnifiedAgentProfilesAvailable } from "#/hooks/agent-profiles/use-agent-profiles-available.ts";
import { COMPACT_LAYOUT_MAX_WIDTH, useBreakpoint } from "#/hooks/page/use-breakpoint.ts";
import { ExtensionsMobileHub } from "./extensions-navigation.tsx";
import { useMarketplaceEnabled } from "./use-extensions-nav-items.ts";

/** Leads to the first page of "Customize"; a narrow window is shown all of them. */
export function ExtensionsHub() {
  const marketplace = useMarketplaceEnabled();
  const hasUnifiedProfiles = useUnifiedAgentProfilesAvailable();
  const isCompact = useBreakpoint(COMPACT_LAYOUT_MAX_WIDTH);
  // Nothing is decided until the marketplace's state is known, or the user could be led to the
  // wrong page first. An enabled marketplace wins even in a compact window.
  if (marketplace.isLoading) return null;
  if (marketplace.isOn) return <Navigate to="/marketplace" replace />;
  if (isCompact) return <ExtensionsMobileHub />;
  return <Navigate to={hasUnifiedProfiles ? "/apps" : "/mcp"} replace />;
}
