import { reactRouter } from "@react-router/dev/vite";
import tailwindcss from "@tailwindcss/vite";
import { defineConfig, type Plugin, type Rolldown } from "vite";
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

/** The router loads these wherever the page is opened. Few addresses do without the frame. */
const ALWAYS_LOADED = /[\\/]src[\\/](?:entry\.client|root|routes[\\/]root-layout)\.tsx(?:\?|$)/;
const ROUTE = /[\\/]src[\\/]routes[\\/][\w-]+\.tsx(?:\?|$)/;
/** The user goes back and forth between them, and all have the composer. */
const WRITING_ROUTE = /[\\/](?:home|index-home|conversation|conversation-panel)\.tsx(?:\?|$)/;

/** All that can't begin without the module, itself included. */
function findImporters(id: string, modules: Rolldown.ChunkingContext): string[] {
  const importers = new Set([id]);
  // The set is walked while it grows.
  for (const importer of importers) {
    for (const next of modules.getModuleInfo(importer)?.importers ?? []) importers.add(next);
  }
  return [...importers];
}

function isOnEveryPage(id: string, modules: Rolldown.ChunkingContext): boolean {
  return findImporters(id, modules).some((importer) => ALWAYS_LOADED.test(importer));
}

function isForWriting(id: string, modules: Rolldown.ChunkingContext): boolean {
  const routes = findImporters(id, modules).filter((importer) => ROUTE.test(importer));
  return (
    ["home", "conversation"].every((name) => routes.some((route) => route.includes(name))) &&
    routes.every((route) => WRITING_ROUTE.test(route))
  );
}

/**
 * A few large pieces in place of one for each small module that two pages share: every piece is a
 * request, and the page waits for all of them.
 */
const pieces: Rolldown.OutputOptions = {
  // Without the list of all pages that share it.
  chunkFileNames: ({ name }) => `assets/${name.split("~", 1)[0]}-[hash].js`,
  codeSplitting: {
    groups: [
      // What a piece builds on comes with it, unless it belongs to one with a higher priority.
      { name: (id, modules) => (isOnEveryPage(id, modules) ? "page" : null), priority: 2 },
      { name: (id, modules) => (isForWriting(id, modules) ? "composer" : null), priority: 1 },
      {
        name: "shared",
        minShareCount: 2,
        entriesAware: true,
        // With much more, a small change of a module can make every page load the largest pieces.
        entriesAwareMergeThreshold: 20_000,
      },
    ],
  },
  // Modules would otherwise run in the order of their pieces, some ahead of what they build on.
  strictExecutionOrder: true,
};

export default defineConfig({
  // The only setting of the launcher that the page reads as a built-in value.
  envPrefix: ["VITE_", "WEBUI_WORKING_DIR"],
  // Lets a worker load in parts, as the page does.
  worker: { format: "es" },
  experimental: {
    // Scripts and styles find one another wherever the page is mounted.
    renderBuiltUrl: (_file, { ssr }) => (ssr ? undefined : { relative: true }),
  },
  environments: { client: { build: { rolldownOptions: { output: pieces } } } },
  plugins: [inlineTranslationKeys(), serveWithBackends(), tailwindcss(), reactRouter()],
});
