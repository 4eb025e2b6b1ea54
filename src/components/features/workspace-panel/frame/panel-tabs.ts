/*
 * Holds what the bar, the menu and the tab panel share about tabs: their label keys, their icons
 * and the two orders they are listed in.
 */
import {
  Globe,
  Coins,
  Files,
  FolderKanban,
  GitCommitHorizontal,
  ListChecks,
  ListTodo,
  type LucideIcon,
  SquareTerminal,
} from "lucide-react";
import { I18nKey } from "#/i18n/declaration.ts";
import type { ConversationTab } from "#/utils/conversations/conversation-local-storage.ts";

/** Of the element that shows the selected tab's screen. */
export const TAB_PANEL_ID = "conversation-tab-panel";

/**
 * The Record type demands an entry for each tab, here and for the icons. The two lists below are
 * not checked that way, so a new tab has to be added to them by hand.
 */
export const CONVERSATION_TAB_LABEL_KEYS: Record<ConversationTab, I18nKey> = {
  files: I18nKey.COMMON$FILES,
  commits: I18nKey.DIFF_VIEWER$COMMITS,
  tasklist: I18nKey.COMMON$TASK_LIST,
  planner: I18nKey.COMMON$PLANNER,
  terminal: I18nKey.COMMON$TERMINAL,
  browser: I18nKey.COMMON$BROWSER,
  usage: I18nKey.COMMON$USAGE,
  project: I18nKey.PROJECTS$PROJECT_TAB,
};

export const CONVERSATION_TAB_ICONS: Record<ConversationTab, LucideIcon> = {
  files: Files,
  commits: GitCommitHorizontal,
  tasklist: ListChecks,
  planner: ListTodo,
  terminal: SquareTerminal,
  browser: Globe,
  usage: Coins,
  project: FolderKanban,
};

/**
 * The order is also a priority: when room runs out, tabs drop off from the end, usage first,
 * unless the last one is selected.
 */
export const BAR_TABS: readonly ConversationTab[] = [
  "project",
  "files",
  "commits",
  "tasklist",
  "planner",
  "terminal",
  "browser",
  "usage",
];

/** In the order of the menu that opens and pins them. */
export const MENU_TABS: readonly ConversationTab[] = [
  "tasklist",
  "project",
  "planner",
  "files",
  "commits",
  "terminal",
  "browser",
  "usage",
];
