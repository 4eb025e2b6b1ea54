import { PACKAGED_PLUGINS } from "./generated/plugins-and-apps.js";

export { APPS_CATALOG } from "./generated/plugins-and-apps.js";

export const PLUGINS_MARKETPLACE = {
  plugins: [
    ...PACKAGED_PLUGINS,
    {
      name: "database-migrations",
      source: "github:velquin-samples/database-migrations",
      description:
        "Plans database migrations and tries them on a copy. Lives in its own repository.",
      category: "Environment",
      keywords: ["sql", "schema"],
    },
  ],
};
