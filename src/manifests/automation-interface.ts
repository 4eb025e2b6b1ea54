import * as automationsModule from "@velquin/extensions/automations";
import type { TFunction } from "i18next";
import { isRecord } from "#/utils/data/is-record.ts";
import type {
  AutomationInterfaceManifest,
  AutomationListPageSpec,
  IdEndpointName,
  PlainEndpointName,
} from "./automation-interface-manifest.ts";
import {
  automationEventsPath,
  automationListPath,
  automationTemplatesPath,
  MOUNTED_ROUTES,
} from "./automation-routes.ts";
import { translateCaptions } from "./translate-captions.ts";
import { validateInterfaceManifest } from "./validate-interface-manifest.ts";

/** Looked up by name: an older package has none. */
const AUTOMATION_INTERFACE_CANDIDATE = (automationsModule as Record<string, unknown>)
  .AUTOMATION_INTERFACE;

function getCatalogIds(): Set<string> {
  const catalog = automationsModule.AUTOMATION_CATALOG;
  const ids = (Array.isArray(catalog) ? catalog : []).filter(isRecord).map(({ id }) => id);
  return new Set(ids.filter((id) => typeof id === "string"));
}

/** Null for one with any fault: nothing of it is used then. */
export function admitInterfaceManifest(candidate: unknown): AutomationInterfaceManifest | null {
  if (candidate === undefined) return null;
  const { valid, errors } = validateInterfaceManifest(candidate, {
    catalogIds: getCatalogIds(),
    mountedRoutes: MOUNTED_ROUTES,
  });
  if (valid) return candidate as AutomationInterfaceManifest;
  console.warn(`Rejected the automation interface manifest: ${errors.join("; ")}`);
  return null;
}

const ADMITTED = admitInterfaceManifest(AUTOMATION_INTERFACE_CANDIDATE);

/** Whether this build has automation pages. Whatever leads to one asks first. */
export const hasAutomationInterface = (): boolean => ADMITTED !== null;

function requireInterface(): AutomationInterfaceManifest {
  if (ADMITTED) return ADMITTED;
  throw new Error(
    "No automation interface manifest is admitted, so this surface should not have rendered.",
  );
}

/** Below the automations' own path. Empty for one that the deployment doesn't have. */
export const getAutomationEndpoint = (name: PlainEndpointName | IdEndpointName): string =>
  requireInterface().endpoints[name] ?? "";

export const getAutomationIdEndpoint = (name: IdEndpointName, id: string): string =>
  getAutomationEndpoint(name).replace("{id}", () => encodeURIComponent(id));

/** Ready-made automations that have proved themselves. */
export const getFeaturedAutomationIds = () => requireInterface().featuredAutomationIds;
/** The services whose events an automation can answer. */
export const getResponderIntegrationIds = () => requireInterface().responderIntegrationIds;
export const getImportExportSpec = () => requireInterface().importExport;
export const getAutomationDocsUrl = () => requireInterface().docsUrl;

const translations = new WeakMap<TFunction, AutomationInterfaceManifest>();

/** Null when none is admitted. The same for the same `t`, so that it can be compared. */
function getTranslatedInterface(t: TFunction): AutomationInterfaceManifest | null {
  const known = translations.get(t);
  if (known || !ADMITTED) return known ?? null;
  const translated = translateCaptions(ADMITTED, t);
  translations.set(t, translated);
  return translated;
}

export function getAutomationInterfaceCopy(t: TFunction) {
  const { navigation, pages } = getTranslatedInterface(t) ?? requireInterface();
  return {
    sidebarLabel: navigation.sidebar.label,
    commandMenu: navigation.commandMenu,
    listTitle: pages.list.title,
    listSubtitle: pages.list.subtitle,
    detailBackLabel: pages.detail.backLabel,
  };
}

const SUB_PAGE_PATHS = {
  list: automationListPath,
  events: automationEventsPath,
  templates: automationTemplatesPath,
};

/** Whether the automations have that page beside their list. */
export const hasAutomationSubPage = (page: "templates" | "events"): boolean =>
  ADMITTED?.pages[page] !== undefined;

/** Null when the automations have one page only. */
export const getAutomationSubPageLinks = (t: TFunction) =>
  getTranslatedInterface(t)?.navigation.subPages?.map(({ page, label, icon }) => ({
    page,
    to: SUB_PAGE_PATHS[page](),
    label,
    icon,
  })) ?? null;

/** What the list offers beyond a search; null when it is that alone. */
export function getAutomationListPageSpec(t: TFunction): AutomationListPageSpec | null {
  const list = getTranslatedInterface(t)?.pages.list;
  // An admitted manifest has these parts together or none of them.
  return list?.overview ? (list as AutomationListPageSpec) : null;
}

export const getAutomationTemplatesPageSpec = (t: TFunction) =>
  getTranslatedInterface(t)?.pages.templates ?? null;
export const getAutomationEventsPageSpec = (t: TFunction) =>
  getTranslatedInterface(t)?.pages.events ?? null;
