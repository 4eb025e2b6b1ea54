/*
 * Turns a tag's key and value into the texts for chips, titles and lists. A normalized key is
 * looked up in KIND_BY_KEY: a known kind gets a translated label, any other key is humanized. The
 * chip title joins the labels of key and value, and the chip label does the same with a shortened
 * value.
 */
import { I18nKey } from "#/i18n/declaration.ts";
import {
  AUTOMATION_SETUP_TAG_KEY,
  AUTOMATION_SETUP_TAG_VALUE,
} from "#/utils/automations/automation-setup-tags.ts";

type Translate = (key: I18nKey) => string;

export type TagEntry = readonly [key: string, value: string];

const CHIP_VALUE_LIMIT = 14;

/**
 * Spellings are lowercase because lookups use normalized keys. A new kind also needs an entry in
 * KIND_LABELS, or its Record type no longer compiles.
 */
const TAG_KEY_KINDS = {
  git: ["git_provider"],
  repo: ["repo_name", "repo", "repository"],
  branch: ["selected_branch", "branch"],
  workspace: ["archiveworkspacepath", "workspace", "working_dir"],
  project: ["project"],
  automation_setup: [AUTOMATION_SETUP_TAG_KEY],
  app_mode: ["appmode", "app_mode", "mode"],
  work_tools: ["worktools", "work_tools", "tools"],
  work_wsid: ["workwsid", "work_wsid", "wsid", "workspace_id"],
} as const;

type KnownTagKeyKind = keyof typeof TAG_KEY_KINDS;
type TagKeyKind = KnownTagKeyKind | "other";

const KIND_BY_KEY = new Map<string, KnownTagKeyKind>(
  (Object.keys(TAG_KEY_KINDS) as KnownTagKeyKind[]).flatMap((kind) =>
    TAG_KEY_KINDS[kind].map((key) => [key, kind] as const),
  ),
);

const KIND_LABELS: Record<KnownTagKeyKind, I18nKey> = {
  git: I18nKey.CONVERSATION_PANEL$PREVIEW_GIT,
  repo: I18nKey.CONVERSATION_PANEL$PREVIEW_REPO,
  branch: I18nKey.CONVERSATION_PANEL$PREVIEW_BRANCH,
  workspace: I18nKey.CONVERSATION_PANEL$PREVIEW_WORKSPACE,
  project: I18nKey.PROJECTS$PROJECT_TAB,
  automation_setup: I18nKey.AUTOMATION_SETUP$TITLE,
  app_mode: I18nKey.CONVERSATION_PANEL$PREVIEW_APP_MODE,
  work_tools: I18nKey.CONVERSATION_PANEL$PREVIEW_WORK_TOOLS,
  work_wsid: I18nKey.CONVERSATION_PANEL$PREVIEW_WORK_WSID,
};

export const normalizeTagText = (text: string) => text.trim().toLowerCase();

function getTagKeyKind(key: string): TagKeyKind {
  return KIND_BY_KEY.get(normalizeTagText(key)) ?? "other";
}

export const isAutomationSetupTagKey = (key: string) => getTagKeyKind(key) === "automation_setup";

/**
 * Runs of spaces, underscores and hyphens become one space, and only the first character is
 * raised: "work_item-id" gives "Work item id", but "costCentre" stays one word.
 */
function humanizeTagKey(key: string): string {
  const words = key.replace(/[\s_-]+/g, " ").trim();
  return words.replace(/^./u, (first) => first.toUpperCase());
}

export function formatTagKeyLabel(key: string, t: Translate): string {
  const kind = getTagKeyKind(key);
  return kind === "other" ? humanizeTagKey(key) : t(KIND_LABELS[kind]);
}

export function formatTagValueLabel(key: string, value: string, t: Translate): string {
  // The key is normalized but the value must match exactly: "Draft" with a capital is shown as it
  // is.
  const isSetupDraft = isAutomationSetupTagKey(key) && value === AUTOMATION_SETUP_TAG_VALUE;
  return isSetupDraft ? t(I18nKey.AUTOMATIONS$DETAIL$DRAFT) : value;
}

export function formatTagChipTitle(key: string, value: string, t: Translate): string {
  const valueLabel = formatTagValueLabel(key, value, t);
  // An empty value makes the right side an empty string, so the key stands without a colon.
  return formatTagKeyLabel(key, t) + (valueLabel && `: ${valueLabel}`);
}

/** Counts whole characters, so that no emoji is cut in half. */
function truncateChipValue(value: string, limit = CHIP_VALUE_LIMIT): string {
  const characters = Array.from(value);
  return characters.length > limit ? `${characters.slice(0, limit - 1).join("")}…` : value;
}

/**
 * The value is cut before its label is looked up, so a translated label is never shortened. The
 * setup value must therefore fit within CHIP_VALUE_LIMIT, or its cut form would no longer match.
 */
export function formatTagChipLabel(key: string, value: string, t: Translate): string {
  return formatTagChipTitle(key, truncateChipValue(value), t);
}
