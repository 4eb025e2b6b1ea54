import {
  Activity,
  Bot,
  CircleAlert,
  LayoutDashboard,
  Library,
  type LucideIcon,
  ShieldCheck,
  Sparkles,
  Timer,
} from "lucide-react";
import type { InterfaceIconSlug } from "#/manifests/automation-interface-manifest.ts";

/** By the names under which publishers of automations choose from them. */
export const MANIFEST_ICON_BY_SLUG: Record<InterfaceIconSlug, LucideIcon> = {
  "layout-dashboard": LayoutDashboard,
  sparkles: Sparkles,
  library: Library,
  bot: Bot,
  "circle-alert": CircleAlert,
  activity: Activity,
  timer: Timer,
  "shield-check": ShieldCheck,
};
