import { join } from "node:path";

const resources = join(import.meta.dirname, "build-resources");

/** What every window of the application starts with. */
export const windowLook = {
  /** The background of the pages, so that nothing flashes before their first paint. */
  background: "#0b0e14",
  icon: join(resources, process.platform === "win32" ? "icon.ico" : "icon.png"),
};
