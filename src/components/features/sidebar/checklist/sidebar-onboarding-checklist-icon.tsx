/*
 * Maps each checklist item id to an icon and renders it at one fixed size, hidden from screen
 * readers, so the text beside it has to carry the meaning.
 */
import { Boxes } from "lucide-react";
import type { ComponentType } from "react";
import { SvgClock } from "#/icons/clock.tsx";
import { SvgKey } from "#/icons/key.tsx";
import { SvgServerProcess } from "#/icons/server-process.tsx";
import { SlackLogo } from "#/icons/slack-logo.tsx";
import { SvgUPlus } from "#/icons/u-plus.tsx";
import type { ChecklistItemId } from "./checklist-items.ts";

type Icon = ComponentType<{ className?: string; "aria-hidden"?: boolean }>;

/**
 * Record makes the compiler demand an icon for each id, so a new checklist item can't be added
 * without one.
 */
const ICONS: Record<ChecklistItemId, Icon> = {
  "configure-llm": SvgKey,
  "configure-subscription-agent": SvgKey,
  "connect-mcp": SvgServerProcess,
  "start-conversation": SvgUPlus,
  "schedule-task": SvgClock,
  "customize-agent": Boxes,
  "join-slack": SlackLogo,
};

export function SidebarOnboardingChecklistIcon({ id }: { id: ChecklistItemId }) {
  const Icon = ICONS[id];
  return <Icon className="size-4.5 shrink-0" aria-hidden />;
}
