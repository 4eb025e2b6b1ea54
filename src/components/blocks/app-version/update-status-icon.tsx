/*
 * Draws the icon for an update status, with a shape and colour taken from ICONS; aria-hidden keeps
 * it from screen readers, so the status has to be given in words elsewhere.
 */
import { CircleArrowUp, CircleCheck, CircleDashed } from "lucide-react";
import { cn } from "#/utils/cn.ts";
import type { AppUpdateStatus } from "./use-app-update.ts";

const ICONS = {
  available: { Icon: CircleArrowUp, className: "text-info" },
  "up-to-date": { Icon: CircleCheck, className: "text-status-success" },
  unknown: { Icon: CircleDashed, className: "text-muted" },
};

export function UpdateStatusIcon({
  status,
  size = 20,
}: {
  status: AppUpdateStatus;
  size?: number;
}) {
  const { Icon, className } = ICONS[status];
  return <Icon aria-hidden size={size} className={cn("shrink-0", className)} />;
}
