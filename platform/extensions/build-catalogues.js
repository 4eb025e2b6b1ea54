// Writes into generated/ what the catalogues share with the files of this package. The catalogues
// are read in the browser too, so they cannot read those files themselves.
// After a change below apps/, automations/, plugins/ or skills/: node platform/extensions/build-catalogues.js
import { mkdirSync, readdirSync, readFileSync, realpathSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { parse } from "yaml";

const root = import.meta.dirname;
const read = (path) => readFileSync(join(root, path), "utf8").replaceAll("\r\n", "\n");
const folders = (path) => readdirSync(join(root, path)).sort();

function readSkill(folder) {
  const content = read(`skills/${folder}/SKILL.md`);
  const [, frontMatter] = /^---\n(.*?)\n---\n/s.exec(content) ?? [];
  if (!frontMatter) throw new Error(`skills/${folder}/SKILL.md does not begin with front matter.`);
  return { ...parse(frontMatter), content };
}

function readPlugin(folder) {
  const {
    version: _version,
    automation: _automation,
    ...plugin
  } = JSON.parse(read(`plugins/${folder}/plugin.json`));
  return { ...plugin, source: `./plugins/${folder}` };
}

function readApp(folder) {
  const manifest = JSON.parse(read(`apps/${folder}/manifest.json`));
  return {
    id: manifest.name,
    name: manifest.display_name,
    description: manifest.description,
    beta: manifest.version.startsWith("0."),
    source: `./apps/${folder}`,
  };
}

function readBundles() {
  const templates = JSON.parse(read("automations.json")).filter((entry) => entry.setup?.bundle);
  const bundles = templates.map((entry) => [
    entry.id,
    Object.fromEntries(
      Object.entries(entry.setup.bundle.files).map(([name, source]) => [name, read(source)]),
    ),
  ]);
  return Object.fromEntries(bundles);
}

/** File name to text, for every generated module. */
export function buildCatalogues() {
  const module = (values) =>
    [
      "// Written by build-catalogues.js. Do not edit by hand.",
      ...Object.entries(values).map(
        ([name, value]) =>
          `\n// prettier-ignore\nexport const ${name} = ${JSON.stringify(value, null, 2)};`,
      ),
      "",
    ].join("\n");
  return {
    "skills-catalogue.js": module({ SKILLS_CATALOG: folders("skills").map(readSkill) }),
    "automation-bundle-files.js": module({ AUTOMATION_BUNDLE_FILES: readBundles() }),
    "plugins-and-apps.js": module({
      PACKAGED_PLUGINS: folders("plugins").map(readPlugin),
      APPS_CATALOG: folders("apps").map(readApp),
    }),
  };
}

if (process.argv[1] && realpathSync(process.argv[1]) === import.meta.filename) {
  mkdirSync(join(root, "generated"), { recursive: true });
  for (const [name, text] of Object.entries(buildCatalogues())) {
    writeFileSync(join(root, "generated", name), text);
  }
}
