/*
 * Turns the publisher's sub-page links into the heading and items that the subpage layout takes.
 */
import type { TFunction } from "i18next";
import { Library } from "lucide-react";
import {
  getAutomationInterfaceCopy,
  getAutomationSubPageLinks,
} from "#/manifests/automation-interface.ts";
import { MANIFEST_ICON_BY_SLUG } from "./manifest-icons.ts";
import type { SubpageNavigation } from "./manifest-subpage-layout.tsx";

/** The ways between the pages for automations; null when the publisher has named none. */
export function getAutomationsNavigation(t: TFunction): SubpageNavigation | null {
  const links = getAutomationSubPageLinks(t);
  if (!links) return null;
  // The templates page always gets the Library icon, whatever its link names; other pages look
  // theirs up by slug.
  return {
    heading: getAutomationInterfaceCopy(t).sidebarLabel,
    items: links.map(({ page, to, label, icon }) => ({
      to,
      label,
      Icon: page === "templates" ? Library : MANIFEST_ICON_BY_SLUG[icon],
    })),
  };
}
