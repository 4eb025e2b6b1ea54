import type { TavrelExtension, TavrelExtensionPage } from "@velquin/agent-server-client";

/** What an app rests on: any change here is one for every app that people have written. */

export type ExtensionPageView = {
  /** Belongs to the app while its page is shown. */
  container: HTMLElement;
  /** What the address has below the page's own path. */
  path: string;
  navigate: (address: string) => void;
};

/** Shows a page of an app. May answer, also later, a function that is called when the user leaves. */
export type MountExtensionPage = (view: ExtensionPageView) => unknown;

export type AgentServerRequest = {
  method?: string;
  path: string;
  body?: unknown;
  headers?: Record<string, string>;
};

export type TavrelExtensionContext = {
  apiVersion: "1";
  extension: Readonly<{ name: string; version: string; resolvedRef: string | null }>;
  /** Where the app is installed. */
  backend: Readonly<{ id: string; kind: "local" | "cloud"; orgId: string | null }>;
  /** Returns what takes the page back, as long as the app is being started. */
  registerPage: (id: string, mount: MountExtensionPage) => () => void;
  navigate: (address: string) => void;
  agentServer: { request: (request: AgentServerRequest) => Promise<unknown> };
  /** Absent where no backend of the app can be shown. */
  appBackendView?: { mount: (place: { container: HTMLElement }) => () => void };
};

/** The part of an app's record that the app runs by. Another one makes it start anew. */
export type RunningExtension = Pick<
  TavrelExtension,
  "name" | "version" | "resolved_ref" | "installed_at" | "manifest"
>;

export type RegisteredExtensionPage = {
  extension: RunningExtension;
  /** Its path has no "/" in front. */
  contribution: TavrelExtensionPage;
  mount: MountExtensionPage;
  href: string;
};
