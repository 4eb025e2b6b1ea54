import { readdirSync, readFileSync } from "node:fs";
import { join, posix } from "node:path";
import { isStartedProgram } from "./node-program.ts";

/**
 * The page's floors, from the top: imports stay on their floor or go down. What stands on none, such
 * as the page's entry, may import them all and is imported by none.
 */
const FLOORS = [
  ["src/root", "src/routes", "src/components/providers"],
  ["src/components/features"],
  ["src/components/blocks"],
  ["src/components/shared", "src/ui", "src/icons"],
  ["src/hooks", "src/contexts", "src/extensions", "src/query-client-config"],
  ["src/stores"],
  ["src/api", "src/services", "src/manifests"],
  ["src/themes", "src/i18n", "src/utils", "src/constants", "src/types", "src/assets", "src/styles"],
];

/** What else is wrong. An import reads "importer > imported as written". */
const FORBIDDEN: [imports: RegExp, advice: string][] = [
  [
    /^src\/components\/features\/([^/]+\/).* > src\/components\/features\/(?!\1)/,
    "Areas don't import each other. Move what both need to components/blocks or below.",
  ],
  [
    /^src\/(components\/shared|ui|icons)\/.* > src\/(api|services|manifests|stores|contexts|extensions|hooks\/(?!page\/))/,
    "The kit knows no backends and no conversations. Hand it in, or move the importer to components/blocks.",
  ],
  [
    /^(?!.*[.-]test[.-].* > )(src\/.* > (?!src\/|config\/|package\.json )|(scripts|desktop|platform)\/.* > src\/)/,
    "The page and the programs share only data, which lies in config/.",
  ],
  [
    /^src\/components\/features\/.* > src\/components\/features\/.* as #/,
    "Inside an area imports are relative.",
  ],
  [
    /^src\/(?!components\/(features|blocks)\/).* > src\/.* as \.\.\//,
    "Reach other folders of the page with '#/…'.",
  ],
];

/** Prettier brings every import to this form. */
const IMPORT = /(?:^(?:import|export)(?: [^";]*? from)? |\bimport\(\s*)"([^"]+)"/gm;

const isIn = (path: string, folder: string) => path.startsWith(`${folder}/`);

const findFloor = (path: string) =>
  FLOORS.findIndex((names) =>
    names.some((name) => isIn(path, name) || path.startsWith(`${name}.`)),
  );

/**
 * The outermost folder around a file that the other file isn't in. What lies loose on a floor stands
 * for itself. Elsewhere it belongs to the folder around it, and may know the folders beside it.
 */
function findRoom(file: string, other: string): string | undefined {
  const isFloor = (path: string) => FLOORS.flat().some((name) => name === path || isIn(name, path));
  for (let end = file.indexOf("/"); end > 0; end = file.indexOf("/", end + 1)) {
    const folder = file.slice(0, end);
    if (!isIn(other, folder) && !isFloor(folder)) return folder;
  }
  return isFloor(posix.dirname(file)) ? file : undefined;
}

/** Each room with those that it imports, and with the imports that lead there. */
type Rooms = Map<string, Map<string, string[]>>;

/** An import for each step from one room to the other. */
function findShortestWay(rooms: Rooms, start: string, end: string): string[] | undefined {
  const ways = [{ room: start, steps: [] as string[] }];
  const seen = new Set([start]);
  // The list is walked while it grows.
  for (const { room, steps } of ways) {
    if (room === end) return steps;
    for (const [next, [step = ""]] of rooms.get(room) ?? []) {
      if (!seen.has(next)) ways.push({ room: next, steps: [...steps, step] });
      seen.add(next);
    }
  }
  return undefined;
}

function findCircles(rooms: Rooms): string[] {
  const circles = [...rooms].flatMap(([room, others]) =>
    [...others].flatMap(([next, imports]) => {
      const wayBack = findShortestWay(rooms, next, room);
      return wayBack ? { room, next, imports, wayBack } : [];
    }),
  );
  // The shortest first, opened where the fewest imports lead on: that often ends the others, too.
  const [circle] = circles.toSorted(
    (one, other) =>
      one.wayBack.length - other.wayBack.length || one.imports.length - other.imports.length,
  );
  if (!circle) return [];
  rooms.get(circle.room)?.delete(circle.next);
  const text = [
    ...circle.imports,
    "  Folders don't import each other in a circle. Move one of these files, or one of those on the way back:",
    ...circle.wayBack.map((step) => `  ${step}`),
  ];
  return [text.join("\n"), ...findCircles(rooms)];
}

/** Takes the text of each file by its path, and tells what is wrong and what to do. */
export function checkImports(files: Record<string, string>): string[] {
  const faults: string[] = [];
  const rooms: Rooms = new Map();
  for (const [from, text] of Object.entries(files)) {
    for (const [, name = ""] of text.matchAll(IMPORT)) {
      if (!/^(#\/|\.)/.test(name)) continue;
      const to = name.startsWith("#") ? name.replace("#", "src") : posix.join(from, "..", name);
      const advice =
        isIn(to, "src") && findFloor(to) < findFloor(from)
          ? "Imports go down the floors. Hand it in as an argument, or move one of the files."
          : FORBIDDEN.find(([imports]) => imports.test(`${from} > ${to} as ${name}`))?.[1];
      if (advice) faults.push(`${from} imports ${to}\n  ${advice}`);

      const room = findRoom(from, to);
      const next = findRoom(to, from);
      // Tests may look at what stands beside.
      if (advice || !room || !next || /[.-]test[.-]/.test(from)) continue;
      const others = rooms.get(room) ?? new Map<string, string[]>();
      rooms.set(room, others.set(next, [...(others.get(next) ?? []), `${from} imports ${to}`]));
    }
  }
  return [...faults, ...findCircles(rooms)];
}

if (isStartedProgram(import.meta.filename)) {
  const root = join(import.meta.dirname, "..");
  const files = ["src", "scripts", "desktop", "platform", "tools", "e2e", "bench"]
    .flatMap((folder) =>
      readdirSync(join(root, folder), { recursive: true, encoding: "utf8" }).map(
        (path) => `${folder}/${path.replaceAll("\\", "/")}`,
      ),
    )
    .filter((path) => /\.[cm]?[jt]sx?$/.test(path))
    .map((path) => [path, readFileSync(join(root, path), "utf8")]);
  const faults = checkImports(Object.fromEntries(files));
  for (const fault of faults) console.error(fault);
  process.exitCode = faults.length === 0 ? 0 : 1;
}
