import { reactRouter } from "@react-router/dev/vite";
import tailwindcss from "@tailwindcss/vite";
import { defineConfig, type Plugin, type Rolldown } from "vite";
import { offerMockMode } from "./scripts/offer-mock-mode.ts";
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

/**
 * Imports each icon from its own file. Through the package's index every icon counts as used by all
 * pages, and the first screen would wait for those of the whole product.
 */
function importIconsOneByOne(): Plugin {
  const toFileName = (icon: string) =>
    icon.replace(/(?<!^)(?:[A-Z]|(?<!\d)\d)/g, "-$&").toLowerCase();
  return {
    name: "import-icons-one-by-one",
    apply: "build",
    transform: {
      filter: { code: '"lucide-react"' },
      handler: (code) =>
        code.replace(/import \{([^}]+)\} from "lucide-react";/g, (_, names: string) =>
          names
            .split(",")
            .map((name) => {
              const [icon = "", alias = icon] = name.trim().split(" as ");
              return `import ${alias} from "lucide-react/icons/${toFileName(icon)}";`;
            })
            .join(" "),
        ),
    },
  };
}

/** The router loads these wherever the page is opened. Few addresses do without the frame. */
const ALWAYS_LOADED = /\/src\/(?:entry\.client|root|routes\/root-layout)\.tsx(?:\?|$)/;

/** The ways into the page's code that share what they load; the first that fits. */
const AREAS: [name: string, ways: RegExp][] = [
  ["home", /\/src\/routes\/(?:index-)?home\./],
  ["conversation", /\/src\/routes\/conversation(?:-panel)?\./],
  ["agents", /\/src\/routes\/agent-profiles-settings\./],
  ["automation-detail", /\/src\/routes\/automation-detail\./],
  ["automation-template", /\/src\/routes\/automation-setup-route\./],
  ["automation-setup", /\/src\/routes\/automation-setup-new\./],
  ["automations", /\/src\/routes\/(?:automation|factor)[\w-]+\./],
  [
    "extensions",
    /\/src\/routes\/(?:extensions-hub|marketplace|mcp|skills-[\w-]+|tavrel-extensions?(?:-page)?)\./,
  ],
  ["routers", /\/src\/routes\/meta-llm-settings\./],
  ["settings", /\/src\/routes\/(?:settings|settings-index|[\w-]+-settings)\./],
  // These load after a page: its content, then what stands around that and around all pages.
  ["app-pages", /\/extensions\/(?:extensions-runner|run-extensions)\./],
  ["contents", /\/(?:(?:apps|marketplace|mcp|skills)-screen|recommended-automations-launcher)\./],
  [
    "messages",
    /\/(?:chat\/(?:chat-content|conversation-launch-view|shared-view\/shared-history)|launch\/launch-conversation|conversation-service\/start-local-conversation)\./,
  ],
  [
    "around-messages",
    /\/(?:features\/(?:chat|conversation|home)|blocks\/(?:composer|context-window))\//,
  ],
  [
    "around-pages",
    /\/(?:features\/(?:command-menu|conversation-panel|new-project|root-layout|setup-guide|sidebar)|shared\/modals)\//,
  ],
];

/** What a page is opened for, where that loads after its frame. */
const CONTENTS = new Set(["app-pages", "contents", "messages"]);

/** Any other route is an area by itself. */
const findArea = (path: string): string | undefined =>
  AREAS.find(([, ways]) => ways.test(path))?.[0] ?? /\/src\/routes\/([\w-]+)\./.exec(path)?.[1];

/** The areas that can't do without the module. */
function findAreas(id: string, modules: Rolldown.ChunkingContext): Set<string> {
  const importers = new Set([id]);
  const areas = new Set<string>();
  // The set is walked while it grows.
  for (const importer of importers) {
    const path = importer.replaceAll("\\", "/");
    if (ALWAYS_LOADED.test(path)) return new Set(["page"]);
    const area = findArea(path);
    if (area) areas.add(area);
    for (const next of modules.getModuleInfo(importer)?.importers ?? []) importers.add(next);
  }
  // Who writes on the home page is shown a conversation next, and that shows its messages.
  if (areas.has("home")) areas.add("conversation");
  if (areas.has("conversation")) areas.add("messages");
  // The largest pages aren't split further for the contents of others: each piece adds to their weight.
  if (areas.has("conversation") || areas.has("automations")) areas.delete("contents");
  // What a page waits for is there before anything around it.
  const beforeTheRest = [...areas].filter((area) => !area.startsWith("around-"));
  return beforeTheRest.some((area) => !CONTENTS.has(area)) ? new Set(beforeTheRest) : areas;
}

/** From this much source on, what a conversation shares with other pages is worth a request. */
const MIN_SHARED_SOURCE = 10_000;
/** They show a conversation, or come with it. */
const WITH_CONVERSATION = new Set(["home", "conversation", "messages"]);

/** The areas that load each module, as the name of their piece; "page" stands for all of them. */
const pieceOfModule = new Map<string, string>();

function assignModulesToPieces(): Plugin {
  return {
    name: "assign-modules-to-pieces",
    apply: "build",
    applyToEnvironment: ({ name }) => name === "client",
    buildEnd() {
      const shared = new Map<string, { ids: string[]; size: number }>();
      for (const id of this.getModuleIds()) {
        const areas = findAreas(id, this);
        // Named apart from the files of the routes.
        const piece = areas.has("page") ? "page" : ["shared", ...[...areas].toSorted()].join("~");
        if (areas.size > 0) pieceOfModule.set(id, piece);
        const isShared = [...areas].some((area) => !WITH_CONVERSATION.has(area));
        if (!areas.has("conversation") || !isShared) continue;
        const { ids, size } = shared.get(piece) ?? { ids: [], size: 0 };
        const source = this.getModuleInfo(id)?.code?.length ?? 0;
        shared.set(piece, { ids: [...ids, id], size: size + source });
      }
      // A request for each small mixture would hold the composer up for longer.
      for (const { ids, size } of shared.values()) {
        if (size < MIN_SHARED_SOURCE) for (const id of ids) pieceOfModule.set(id, "page");
      }
    },
  };
}

/** More than there are. */
const MOST_AREAS = 40;

/**
 * A piece takes along what it builds on, unless one of a higher rank has it. That is needed in at least
 * as many areas, and before what loads after a page.
 */
function getRank(piece: string): number {
  if (piece === "page") return 2 * MOST_AREAS;
  const areas = piece.split("~").slice(1);
  const isForPage = areas.some((area) => !CONTENTS.has(area) && !area.startsWith("around-"));
  return areas.length + (isForPage ? MOST_AREAS : 0) - 1;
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
      ...Array.from({ length: 2 * MOST_AREAS + 1 }, (_, rank) => ({
        name(id: string) {
          const piece = pieceOfModule.get(id);
          return piece && getRank(piece) === rank ? piece : null;
        },
        priority: rank + 1,
        debugName: `rank ${rank}`,
      })),
      // What only loads on demand.
      { name: "later", minShareCount: 2, entriesAware: true },
    ],
  },
};

/**
 * Modules run in the order of their pieces. Were two pieces to import each other, some would run
 * ahead of what they build on. `strictExecutionOrder` would allow that, for 16 KB on every page.
 */
function forbidCircularPieces(): Plugin {
  return {
    name: "forbid-circular-pieces",
    apply: "build",
    generateBundle(_options, bundle) {
      const finished = new Set<string>();
      const follow = (file: string, way: readonly string[]): void => {
        if (way.includes(file))
          this.error(`Pieces import each other: ${[...way, file].join(" → ")}`);
        const piece = bundle[file];
        if (finished.has(file) || piece?.type !== "chunk") return;
        for (const next of piece.imports) follow(next, [...way, file]);
        finished.add(file);
      };
      for (const file of Object.keys(bundle)) follow(file, []);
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
  environments: { client: { build: { rolldownOptions: { output: pieces } } } },
  plugins: [
    inlineTranslationKeys(),
    importIconsOneByOne(),
    assignModulesToPieces(),
    forbidCircularPieces(),
    offerMockMode(),
    serveWithBackends(),
    tailwindcss(),
    reactRouter(),
  ],
});
