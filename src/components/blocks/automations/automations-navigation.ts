import { Library } from "lucide-react";
import {
  getAutomationInterfaceCopy,
  getAutomationSubPageLinks,
} from "#/manifests/automation-interface.ts";
import { MANIFEST_ICON_BY_SLUG } from "./manifest-icons.ts";
import type { SubpageNavigation } from "./manifest-subpage-layout.tsx";

/** The ways between the pages for automations; null when the publisher has named none. */
export function getAutomationsNavigation(): SubpageNavigation | null {
  const links = getAutomationSubPageLinks();
  if (!links) return null;
  return {
    heading: getAutomationInterfaceCopy().sidebarLabel,
    items: links.map(({ page, to, label, icon }) => ({
      to,
      label,
      Icon: page === "templates" ? Library : MANIFEST_ICON_BY_SLUG[icon],
    })),
  };
}
