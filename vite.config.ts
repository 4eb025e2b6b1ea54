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

/**
 * Reached through a list of everything that its package has, so that whoever uses one of them seems to
 * need all. Only the bundler knows better.
 */
const FROM_A_LIST =
  /[\\/](?:lucide-react[\\/]dist[\\/]esm[\\/]icons|agent-server-client[\\/]src[\\/](?:clients|cloud))[\\/]/;

/** All that can't begin without the module, itself included. */
function findImporters(id: string, modules: Rolldown.ChunkingContext): string[] {
  const importers = new Set([id]);
  // The set is walked while it grows.
  for (const importer of importers) {
    for (const next of modules.getModuleInfo(importer)?.importers ?? []) importers.add(next);
  }
  return [...importers];
}

/** The piece for a module without which several pages can't begin. The others are shared as they come. */
function findPiece(id: string, modules: Rolldown.ChunkingContext): string | null {
  if (FROM_A_LIST.test(id)) return null;
  const importers = findImporters(id, modules);
  if (importers.some((importer) => ALWAYS_LOADED.test(importer))) return "page";
  const routes = importers.filter((importer) => ROUTE.test(importer));
  const [isForHome, isForConversation] = ["home", "conversation"].map((name) =>
    routes.some((route) => route.includes(`/${name}.tsx`)),
  );
  // Beside what only the other pages have, it would bring all of that along.
  if (routes.some((route) => !WRITING_ROUTE.test(route))) {
    if (isForHome) return "common";
    return isForConversation ? "forms" : null;
  }
  if (isForHome && isForConversation) return "composer";
  return isForConversation ? "conversation" : null;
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
      ...["page", "common", "composer", "forms", "conversation"].map((piece, index) => ({
        name: (id: string, modules: Rolldown.ChunkingContext) =>
          findPiece(id, modules) === piece ? piece : null,
        priority: 5 - index,
      })),
      {
        name: "shared",
        minShareCount: 2,
        entriesAware: true,
        // With much more, a small change of a module can make every page load the largest pieces.
        entriesAwareMergeThreshold: 2_000,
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
