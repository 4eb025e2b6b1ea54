/*
 * Stands in for the rail's foot while its code is loading. Collapsed, it is an empty block of a
 * fixed height; expanded, it leaves room for the checklist and already shows the active backend's
 * status and name, drawn like a dropdown field.
 */
import { BackendStatusDot } from "#/components/blocks/backends/backend-status-dot.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { ChecklistRoom } from "./checklist/checklist-room.tsx";
import { dropdownSearchFieldClassName } from "#/utils/classes/dropdown-classes.ts";

/** Has the size and the looks of the rail's foot until that has been loaded. */
export function SidebarRailFootPlaceholder({ collapsed }: { collapsed: boolean }) {
  const { backend } = useActiveBackend();
  if (collapsed) return <div className="h-19" />;
  return (
    <div className="flex min-h-0 flex-col gap-2">
      <div className="min-h-0 overflow-hidden empty:hidden">
        <ChecklistRoom />
      </div>
      <div className="shrink-0 pe-10">
        <div className={dropdownSearchFieldClassName}>
          <BackendStatusDot />
          <span className="truncate text-sm">{backend.name}</span>
        </div>
      </div>
    </div>
  );
}
