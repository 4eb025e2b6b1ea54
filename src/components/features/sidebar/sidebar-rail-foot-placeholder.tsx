import { BackendStatusDot } from "#/components/blocks/backends/backend-status-dot.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { dropdownSearchFieldClassName } from "#/utils/classes/dropdown-classes.ts";
import { BackendSettingsLink } from "./backend-settings-link.tsx";

/** Looks like the selector of the backends until that has been loaded. */
export function SidebarRailFootPlaceholder() {
  const { backend } = useActiveBackend();
  return (
    <div className="flex items-center gap-1">
      <div className={dropdownSearchFieldClassName}>
        <BackendStatusDot />
        <span className="text-contrast truncate text-sm">{backend.name}</span>
      </div>
      <BackendSettingsLink />
    </div>
  );
}
