import { reactRouter } from "@react-router/dev/vite";
import tailwindcss from "@tailwindcss/vite";
import { defineConfig, type Plugin } from "vite";
import { serveWithBackends } from "./scripts/serve-with-backends.ts";

/**
 * Every key's value is its own name, so the build writes the name in place of the lookup: the table
 * of some 2,800 keys then never reaches the browser.
 */
function inlineTranslationKeys(): Plugin {
  return {
    name: "inline-translation-keys",
    apply: "build",
    transform: {
      filter: { code: "I18nKey." },
      handler: (code) => code.replace(/\bI18nKey\.([A-Z][A-Za-z0-9_$]*)/g, '"$1"'),
    },
  };
}

export default defineConfig({
  // The only setting of the launcher that the page reads as a built-in value.
  envPrefix: ["VITE_", "WEBUI_WORKING_DIR"],
  // Lets a worker load in parts, as the page does.
  worker: { format: "es" },
  experimental: {
    // Scripts and styles find one another wherever the page is mounted.
    renderBuiltUrl: (_file, { ssr }) => (ssr ? undefined : { relative: true }),
  },
  plugins: [inlineTranslationKeys(), serveWithBackends(), tailwindcss(), reactRouter()],
});
