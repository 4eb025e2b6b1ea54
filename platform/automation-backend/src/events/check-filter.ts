import { compile, search } from "@jmespath-community/jmespath";

const MAX_LENGTH = 5000;
/** Those that the filters have besides the ones of JMESPath. */
const OWN_FUNCTIONS = ["icontains", "glob"];

/** Throws for a filter that could never hold. */
export function checkFilter(filter: string): void {
  if (filter.length > MAX_LENGTH) throw new Error(`It has more than ${MAX_LENGTH} characters.`);
  const functions = new Set<string>();
  JSON.stringify(compile(filter), (_key, node) => {
    if (node?.type === "Function") functions.add(node.name);
    return node;
  });
  for (const name of functions) {
    if (!OWN_FUNCTIONS.includes(name) && !isKnown(name)) {
      throw new Error(`There is no function "${name}".`);
    }
  }
}

function isKnown(name: string): boolean {
  try {
    search(null, `${name}()`);
    return true;
  } catch (error) {
    // Else it lacks its arguments.
    return !String(error).includes("Unknown function");
  }
}
