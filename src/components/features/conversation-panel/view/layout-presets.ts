/*
 * Defines the ready-made layouts of the conversation list and finds the one that the current
 * preferences amount to. Each preset starts from the default settings and overrides a few. Nothing
 * stores which preset was chosen: it is worked out by comparing values, so changing one setting by
 * hand can leave a preset or lead into another.
 */
import { Activity, Clock, Folder, Rows3, Tag } from "lucide-react";
import { I18nKey } from "#/i18n/declaration.ts";
import {
  DEFAULT_LAYOUT_SETTINGS,
  type LayoutSettings,
} from "#/stores/conversation-panel-preferences.ts";
import type { BackendKind } from "../types.ts";
import type { MenuIcon } from "./layout-menu-item.tsx";

/** An agent server's conversations work in folders, a cloud's in repositories. */
export const getByLocationLabelKey = (backendKind: BackendKind): I18nKey =>
  backendKind === "cloud"
    ? I18nKey.CONVERSATION_PANEL$BY_REPOSITORY
    : I18nKey.CONVERSATION_PANEL$BY_WORKSPACE;

type LayoutPreset = {
  id: string;
  icon: MenuIcon;
  /**
   * A function because the label of "by-workspace" depends on the backend; the others ignore the
   * argument.
   */
  getLabelKey: (backendKind: BackendKind) => I18nKey;
  settings: LayoutSettings;
};

/**
 * Has to be spread after the defaults, or they would win.
 */
const ACTIVE_ONLY = { threadScope: "relevant", showOlderConversations: false } as const;

/** Each says all of the layout, so that at most one is active. */
export const CONVERSATION_LAYOUT_PRESETS: readonly LayoutPreset[] = [
  {
    id: "by-workspace",
    icon: Folder,
    getLabelKey: getByLocationLabelKey,
    settings: { ...DEFAULT_LAYOUT_SETTINGS, organizeMode: "grouped" },
  },
  {
    id: "by-tag",
    icon: Tag,
    getLabelKey: () => I18nKey.CONVERSATION_PANEL$BY_TAG,
    settings: { ...DEFAULT_LAYOUT_SETTINGS, organizeMode: "grouped", groupBy: "tag" },
  },
  {
    id: "recent-activity",
    icon: Clock,
    getLabelKey: () => I18nKey.CONVERSATION_PANEL$LAYOUT_RECENT_ACTIVITY,
    settings: DEFAULT_LAYOUT_SETTINGS,
  },
  {
    id: "focused",
    icon: Activity,
    getLabelKey: () => I18nKey.CONVERSATION_PANEL$LAYOUT_FOCUSED,
    settings: { ...DEFAULT_LAYOUT_SETTINGS, ...ACTIVE_ONLY },
  },
  {
    id: "minimal",
    icon: Rows3,
    getLabelKey: () => I18nKey.CONVERSATION_PANEL$LAYOUT_MINIMAL,
    settings: {
      ...DEFAULT_LAYOUT_SETTINGS,
      ...ACTIVE_ONLY,
      showRepoBranchMetadata: false,
      showLlmProfiles: false,
      showTagsMetadata: false,
      showHoverMetadata: false,
    },
  },
];

/**
 * Limits the comparison to layout settings, so callers can pass the whole store state with its
 * other fields and functions.
 */
const LAYOUT_SETTING_NAMES = Object.keys(DEFAULT_LAYOUT_SETTINGS) as (keyof LayoutSettings)[];

/**
 * Returns the preset object itself, which lets callers compare by identity, or undefined for a
 * custom layout. Values are compared with ===, so a setting that held a freshly built array or
 * object would never match.
 */
export const findActiveLayoutPreset = (preferences: LayoutSettings): LayoutPreset | undefined =>
  CONVERSATION_LAYOUT_PRESETS.find(({ settings }) =>
    LAYOUT_SETTING_NAMES.every((name) => settings[name] === preferences[name]),
  );
