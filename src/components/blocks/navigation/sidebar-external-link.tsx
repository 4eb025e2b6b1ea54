/*
 * Renders an ordinary anchor that looks like the sidebar's own rows, because both use
 * `sidebarRowClassName`.
 */
import { ExternalLink } from "lucide-react";
import type { ReactNode } from "react";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { sidebarRowClassName } from "./sidebar-nav-link.tsx";

type SidebarExternalLinkProps = {
  href: string;
  label: string;
  icon: ReactNode;
  testId: string;
  opensNewTab?: boolean;
};

/** A row of a column of links that leads out of the app. */
export function SidebarExternalLink({
  href,
  label,
  icon,
  testId,
  opensNewTab = true,
}: SidebarExternalLinkProps) {
  // The new tab, its `rel` and the trailing icon go together. `noopener` keeps the opened page
  // from reaching this window, and `noreferrer` withholds the address it came from. When
  // `opensNewTab` is false, the spread adds no attributes.
  return (
    <a
      data-testid={testId}
      href={href}
      {...(opensNewTab && { target: "_blank", rel: "noopener noreferrer" })}
      className={sidebarRowClassName}
    >
      {icon}
      <TruncatedText className="flex-1">{label}</TruncatedText>
      {opensNewTab && <ExternalLink className="size-3.5 shrink-0" aria-hidden />}
    </a>
  );
}
