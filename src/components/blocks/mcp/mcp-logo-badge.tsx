/*
 * Draws a square badge with the logo of a catalogue entry, in the entry's own colours where it has
 * any. The logo is looked up by the entry's id, and the fallback stands in when there is none. The
 * badge is hidden from screen readers, so the name has to appear as text beside it.
 */
import SiAtlassian from "@icons-pack/react-simple-icons/icons/SiAtlassian";
import SiBitbucket from "@icons-pack/react-simple-icons/icons/SiBitbucket";
import SiGithub from "@icons-pack/react-simple-icons/icons/SiGithub";
import SiGitlab from "@icons-pack/react-simple-icons/icons/SiGitlab";
import SiJira from "@icons-pack/react-simple-icons/icons/SiJira";
import SiLinear from "@icons-pack/react-simple-icons/icons/SiLinear";
import SiNotion from "@icons-pack/react-simple-icons/icons/SiNotion";
import SiSentry from "@icons-pack/react-simple-icons/icons/SiSentry";
import SiUpstash from "@icons-pack/react-simple-icons/icons/SiUpstash";
import type { IntegrationCatalogEntry } from "@velquin/extensions/integrations";
import { Bot, FolderOpen } from "lucide-react";
import type { ReactNode } from "react";
import { SlackLogo } from "#/icons/slack-logo.tsx";
import { cn } from "#/utils/cn.ts";
import { getOwn } from "#/utils/data/get-own.ts";

/** By the id of the entry. */
const LOGOS: Partial<Record<string, ReactNode>> = {
  "atlassian-rovo": <SiAtlassian />,
  bitbucket: <SiBitbucket />,
  context7: <SiUpstash />,
  filesystem: <FolderOpen />,
  github: <SiGithub />,
  gitlab: <SiGitlab />,
  jira: <SiJira />,
  linear: <SiLinear />,
  notion: <SiNotion />,
  sentry: <SiSentry />,
  slack: <SlackLogo />,
};

/**
 * The nested svg rule sizes whatever icon sits inside, so logos and fallbacks need no size of
 * their own.
 */
const SIZES = {
  xs: "size-4 rounded-sm [&_svg]:size-2.5",
  sm: "size-5 rounded-md [&_svg]:size-3",
  base: "size-7 rounded-lg [&_svg]:size-3.5",
  md: "size-10 rounded-lg [&_svg]:size-5",
};

export type McpLogoBadgeSize = keyof typeof SIZES;

type McpLogoBadgeProps = {
  entry?: IntegrationCatalogEntry | null | undefined;
  size?: McpLogoBadgeSize;
  /** For an entry without a logo. */
  fallback?: ReactNode;
  className?: string | undefined;
  testId?: string | undefined;
};

/** The logo of a service in the catalogue, for beside its name. */
export function McpLogoBadge({
  entry,
  size = "md",
  fallback = <Bot strokeWidth={2.25} />,
  className,
  testId,
}: McpLogoBadgeProps) {
  // Null and undefined both become an empty object. Without an entry there is no title, and the
  // default background applies.
  const { id, name, iconBg = "var(--vq-color-tertiary)", iconColor } = entry ?? {};
  // Backgrounds from the app's own variables get the contrast text colour, and others get white.
  // The default starts with "var(--vq-", so it counts as no brand colour. An iconColor, being an
  // inline style, wins over either class.
  const isBrandColor = !iconBg.startsWith("var(--vq-");
  return (
    <span
      aria-hidden
      data-testid={testId}
      title={name}
      style={{ backgroundColor: iconBg, color: iconColor }}
      className={cn(
        "border-border shadow-badge-inset inline-flex shrink-0 items-center justify-center border",
        isBrandColor ? "text-white" : "text-contrast",
        SIZES[size],
        className,
      )}
    >
      {getOwn(LOGOS, id) ?? fallback}
    </span>
  );
}
