import { useState } from "react";
import { AppVersionTile } from "#/components/blocks/app-version/app-version-tile.tsx";
import { cn } from "#/utils/cn.ts";
import { BackendSelector } from "./backend-selector.tsx";
import { BackendSettingsLink } from "./backend-settings-link.tsx";
import { SidebarOnboardingChecklist } from "./checklist/sidebar-onboarding-checklist.tsx";

/** What stands below the panel of the expanded rail. */
export function SidebarRailFoot() {
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  return (
    <div className="flex flex-col gap-2">
      {/* The menu opens over it. */}
      <div className={cn("empty:hidden", isMenuOpen && "invisible")}>
        <SidebarOnboardingChecklist />
      </div>
      <AppVersionTile hideWhenUpToDate />
      <div className="relative flex items-center gap-1">
        <BackendSelector openUpward onMenuOpenChange={setIsMenuOpen} />
        <BackendSettingsLink />
      </div>
    </div>
  );
}
