/*
 * Renders the bottom of the sidebar in two forms. Expanded, it stacks the onboarding checklist, a
 * version tile and the backend selector with its settings link; collapsed, it keeps the settings
 * link and a compact backend control.
 */
import { useState } from "react";
import { AppVersionTile } from "#/components/blocks/app-version/app-version-tile.tsx";
import { cn } from "#/utils/cn.ts";
import { BackendSelector } from "./backend-selector.tsx";
import { BackendSettingsLink } from "./backend-settings-link.tsx";
import { SidebarOnboardingChecklist } from "./checklist/sidebar-onboarding-checklist.tsx";
import { RailBackendControl } from "./rail-backend-control.tsx";

function ExpandedRailFoot() {
  // Follows the selector's menu through onMenuOpenChange. The checklist only turns invisible
  // meanwhile: it keeps its state and its space, so the selector does not move under the pointer.
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  return (
    <div className="flex min-h-0 flex-col gap-2">
      {/* The menu opens over it. */}
      <div
        className={cn(
          "custom-scrollbar min-h-0 overflow-y-auto empty:hidden",
          isMenuOpen && "invisible",
        )}
      >
        <SidebarOnboardingChecklist />
      </div>
      <AppVersionTile hideWhenUpToDate className="shrink-0" />
      <div className="relative flex shrink-0 items-center gap-1">
        <BackendSelector openUpward onMenuOpenChange={setIsMenuOpen} />
        <BackendSettingsLink />
      </div>
    </div>
  );
}

/** What stands below the panel. */
export function SidebarRailFoot({ collapsed }: { collapsed: boolean }) {
  if (!collapsed) return <ExpandedRailFoot />;
  return (
    <div className="flex flex-col items-center gap-1">
      <BackendSettingsLink placement="right" />
      <RailBackendControl />
    </div>
  );
}
