/*
 * Picks an icon for a tag by its key and, for some keys, by its value. The tables are turned into
 * maps once, when the module loads; getTagKeyIcon then asks the key's value map, next the key map,
 * and settles for the plain Tag icon. Names in the tables have to be lowercase, as keys and values
 * are normalized before the lookup.
 */
import SiBitbucket from "@icons-pack/react-simple-icons/icons/SiBitbucket";
import SiDiscord from "@icons-pack/react-simple-icons/icons/SiDiscord";
import SiGithub from "@icons-pack/react-simple-icons/icons/SiGithub";
import SiGitlab from "@icons-pack/react-simple-icons/icons/SiGitlab";
import {
  Bot,
  Briefcase,
  Building2,
  CircleDot,
  CloudCog,
  Compass,
  Earth,
  Flag,
  Folder,
  FolderGit2,
  FolderKanban,
  GitBranch,
  GitPullRequest,
  Hash,
  House,
  IdCard,
  Key,
  Link,
  Mail,
  Plug,
  SlidersHorizontal,
  Tag,
  Ticket,
  User,
  Users,
  Webhook,
  Wrench,
  Zap,
} from "lucide-react";
import type { ComponentType } from "react";
import { SlackLogo } from "#/icons/slack-logo.tsx";
import { normalizeTagText } from "./tag-labels.ts";

/**
 * The two props that callers may count on, whichever library or local file an icon comes from.
 */
export type TagIcon = ComponentType<{ className?: string; "aria-hidden"?: boolean }>;

/**
 * One string holds several names parted by single spaces: "repo repository repo_name" makes three
 * entries with one icon. If a name is given twice, the later icon wins.
 */
const byName = (groups: [names: string, icon: TagIcon][]): ReadonlyMap<string, TagIcon> =>
  new Map(groups.flatMap(([names, icon]) => names.split(" ").map((name) => [name, icon] as const)));

const TAG_KEY_ICONS = byName([
  ["origin", Compass],
  ["source", Link],
  ["git_provider", SiGithub],
  ["owner user author assignee", User],
  ["env environment", CloudCog],
  ["repo repository repo_name", FolderGit2],
  ["branch selected_branch", GitBranch],
  ["archiveworkspacepath workspace working_dir", Folder],
  ["team", Users],
  ["org organization", Building2],
  ["channel", Hash],
  ["email", Mail],
  ["automation automationsetup", Zap],
  ["webhook", Webhook],
  ["agent", Bot],
  ["project", FolderKanban],
  ["ticket issue", Ticket],
  ["pr pull_request", GitPullRequest],
  ["priority", Flag],
  ["status", CircleDot],
  ["id", Key],
  ["integration", Plug],
  ["appmode app_mode mode", SlidersHorizontal],
  ["worktools work_tools tools", Wrench],
  ["workwsid work_wsid wsid workspace_id", IdCard],
]);

const TAG_SOURCE_VALUE_ICONS = byName([
  ["slack", SlackLogo],
  ["discord", SiDiscord],
  ["github", SiGithub],
  ["gitlab", SiGitlab],
  ["bitbucket bitbucket_data_center", SiBitbucket],
  ["azure_devops", GitBranch],
  ["email mail", Mail],
  ["api", Plug],
  ["webhook", Webhook],
  ["automation", Zap],
  ["review", GitPullRequest],
  ["linear", FolderKanban],
  ["web ui tavrel", Earth],
]);

/**
 * A mode of "personal" gets the house; a value not listed here falls back to the sliders of the
 * key.
 */
const TAG_MODE_VALUE_ICONS = byName([
  ["work", Briefcase],
  ["personal home private", House],
]);

/** Tags whose value says more than their key. */
const VALUE_ICONS_BY_KEY = new Map([
  ...["origin", "source", "git_provider"].map((key) => [key, TAG_SOURCE_VALUE_ICONS] as const),
  ...["appmode", "app_mode", "mode"].map((key) => [key, TAG_MODE_VALUE_ICONS] as const),
]);

/**
 * For the key "source", the value " Slack " gives the Slack logo, while an unlisted value gives
 * the key's Link icon. A key in neither map gives Tag, whatever its value.
 */
export function getTagKeyIcon(key: string, value: string): TagIcon {
  const name = normalizeTagText(key);
  return (
    VALUE_ICONS_BY_KEY.get(name)?.get(normalizeTagText(value)) ?? TAG_KEY_ICONS.get(name) ?? Tag
  );
}
