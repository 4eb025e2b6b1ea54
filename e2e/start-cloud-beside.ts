import type { Page } from "@playwright/test";
import type { Backend } from "../src/api/backend-registry/backend.ts";
import { startCloud } from "../platform/cloud/src/start-cloud.ts";

export const CLOUD_KEY = "cloud key";

/** A cloud whose conversations run on the given agent server, and whose organisation is "org-1". */
export const startCloudBeside = (server: { address: string; sessionApiKey: string }) =>
  startCloud({
    port: 0,
    publicUrl: "https://cloud.example",
    keys: new Map([[CLOUD_KEY, "org-1"]]),
    runtime: { host: server.address, apiKey: server.sessionApiKey },
    webUrl: null,
    isControlled: true,
    log: { info() {}, warn() {}, error: console.error },
  });

/** Lets the page open with that backend as its only other one, and as the active one. */
export const workOn = (page: Page, backend: Backend, orgId: string | null = null) =>
  page.addInitScript(
    ([added, organization]) => {
      localStorage.setItem("velquin-backends", JSON.stringify([added]));
      const selection = { backendId: added.id, orgId: organization };
      localStorage.setItem("velquin-active-backend", JSON.stringify(selection));
    },
    [backend, orgId] as const,
  );

export const workOnCloud = (page: Page, cloud: { address: string }) =>
  workOn(
    page,
    { id: "cloud", name: "Cloud", host: cloud.address, apiKey: CLOUD_KEY, kind: "cloud" },
    "org-1",
  );
