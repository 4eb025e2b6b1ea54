/*
 * Gives an app's display name, or its name if that is empty.
 */
import type { TavrelExtension } from "@velquin/agent-server-client";

export const getAppTitle = ({ name, manifest }: Pick<TavrelExtension, "name" | "manifest">) =>
  manifest.display_name || name;
