import type { RegisteredExtensionPage } from "#/types/tavrel-extension-context.ts";

/** The page of an app to which the rest of an address leads: the one with the longest path. */
export function findExtensionPage(
  pages: readonly RegisteredExtensionPage[],
  name: string,
  rest: string,
): RegisteredExtensionPage | undefined {
  return pages
    .filter(
      ({ extension, contribution: { path } }) =>
        extension.name === name && (rest === path || rest.startsWith(`${path}/`)),
    )
    .toSorted((one, other) => other.contribution.path.length - one.contribution.path.length)[0];
}
