const MAX_LENGTH = 64;

/**
 * Gives the tools of several servers names that language models take, and that tell them apart. Whoever
 * comes first has the plain one, others have that of their server before it, and nobody is renamed later.
 */
export function openToolNames() {
  const names = new Map<string, string>();

  return function nameOf(server: string, tool: string, taken: ReadonlySet<string>): string {
    const key = JSON.stringify([server, tool]);
    const known = names.get(key);
    if (known && !taken.has(known)) return known;
    const given = new Set([...taken, ...names.values()]);
    const full = toToolName(`${server}_${tool}`);
    let name = toToolName(tool);
    for (let number = 1; given.has(name); number += 1) {
      name = number === 1 ? full : `${full.slice(0, MAX_LENGTH - 4)}_${number}`;
    }
    names.set(key, name);
    return name;
  };
}

/** What all endpoints take as the name of a tool. */
export const toToolName = (name: string) => name.replace(/[^\w-]/g, "_").slice(0, MAX_LENGTH);
