import type {
  MountExtensionPage,
  RegisteredExtensionPage,
  RunningExtension,
} from "#/types/tavrel-extension-context.ts";

const isSlug = (text: string) => /^[a-z0-9]+(?:-[a-z0-9]+)*$/.test(text);

/** Completes a page that an app brings with what its manifest says of it. */
export function registerExtensionPage(
  extension: RunningExtension,
  id: string,
  mount: MountExtensionPage,
): RegisteredExtensionPage {
  const { name, manifest } = extension;
  const declared = manifest.contributes?.pages?.find((page) => page.id === id);
  if (!declared) throw new Error(`Extension ${name} registered undeclared page "${id}".`);
  const path = declared.path.replace(/^\/+/, "");
  // So the parts need no encoding in the page's address.
  if (![name, id, ...path.split("/")].every(isSlug)) {
    throw new Error(`Extension ${name} has an invalid page name, id, or path.`);
  }
  return {
    extension,
    contribution: { ...declared, path },
    mount,
    href: `/extensions/${name}/${path}`,
  };
}
