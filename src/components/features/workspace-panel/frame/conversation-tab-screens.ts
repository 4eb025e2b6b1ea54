import { type ComponentType, lazy } from "react";
import type { PanelTab } from "./panel-tabs.ts";

/** Each loads when its tab is opened for the first time. */
export const CONVERSATION_TAB_SCREENS: Record<PanelTab, ComponentType> = {
  files: lazy(async () => ({ default: (await import("../files/files-tab.tsx")).FilesTab })),
  commits: lazy(async () => ({ default: (await import("../commits/commits-tab.tsx")).CommitsTab })),
  tasklist: lazy(async () => ({
    default: (await import("../task-list/task-list-tab.tsx")).TaskListTab,
  })),
  planner: lazy(async () => ({ default: (await import("../planner/planner-tab.tsx")).PlannerTab })),
  terminal: lazy(async () => ({
    default: (await import("../terminal/terminal-tab.tsx")).TerminalTab,
  })),
  browser: lazy(async () => ({ default: (await import("../browser/browser-tab.tsx")).BrowserTab })),
  usage: lazy(async () => ({ default: (await import("../usage/usage-tab.tsx")).UsageTab })),
};
