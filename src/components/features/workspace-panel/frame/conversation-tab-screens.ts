/*
 * Maps each tab to a component whose module is imported on its first render, which keeps the
 * screens out of the code that loads with the panel.
 */
import { type ComponentType, lazy } from "react";
import type { ConversationTab } from "#/utils/conversations/conversation-local-storage.ts";

/**
 * React's lazy wants a module with a default export, while the screens are named exports, so the
 * component is wrapped to match. React keeps the result, and a later visit does not call read
 * again.
 */
const createScreen = (read: () => Promise<ComponentType>) =>
  lazy(async () => ({ default: await read() }));

/** Each loads when its tab is opened for the first time. */
export const CONVERSATION_TAB_SCREENS: Record<ConversationTab, ComponentType> = {
  files: createScreen(async () => (await import("../files/files-tab.tsx")).FilesTab),
  commits: createScreen(async () => (await import("../commits/commits-tab.tsx")).CommitsTab),
  tasklist: createScreen(async () => (await import("../task-list/task-list-tab.tsx")).TaskListTab),
  planner: createScreen(async () => (await import("../planner/planner-tab.tsx")).PlannerTab),
  terminal: createScreen(async () => (await import("../terminal/terminal-tab.tsx")).TerminalTab),
  browser: createScreen(async () => (await import("../browser/browser-tab.tsx")).BrowserTab),
  usage: createScreen(async () => (await import("../usage/usage-tab.tsx")).UsageTab),
  project: createScreen(async () => (await import("../project/project-tab.tsx")).ProjectTab),
};
