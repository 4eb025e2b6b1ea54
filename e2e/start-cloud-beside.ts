import type { Page } from "@playwright/test";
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

/** Lets the page open with that cloud as its only other backend, and as the active one. */
export const workOnCloud = (page: Page, cloud: { address: string }) =>
  page.addInitScript(
    (backend) => {
      localStorage.setItem("velquin-backends", JSON.stringify([backend]));
      const selection = { backendId: backend.id, orgId: "org-1" };
      localStorage.setItem("velquin-active-backend", JSON.stringify(selection));
    },
    { id: "cloud", name: "Cloud", host: cloud.address, apiKey: CLOUD_KEY, kind: "cloud" },
  );
