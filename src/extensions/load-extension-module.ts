import type { TavrelExtensionContext } from "#/types/tavrel-extension-context.ts";

/** May answer, also later, a function that is called when the app ends. */
export type ExtensionModule = { activate: (context: TavrelExtensionContext) => unknown };

class InvalidTavrelExtensionModuleError extends Error {
  override readonly name = "InvalidTavrelExtensionModuleError";
}

/** Runs the module: whatever stands in it may do what the page may do. */
export async function loadExtensionModule(text: string): Promise<ExtensionModule> {
  const address = URL.createObjectURL(new Blob([text], { type: "text/javascript" }));
  try {
    const module: Partial<ExtensionModule> = await import(/* @vite-ignore */ address);
    if (typeof module.activate === "function") return module as ExtensionModule;
  } finally {
    URL.revokeObjectURL(address);
  }
  throw new InvalidTavrelExtensionModuleError(
    'Tavrel Extension entrypoint must export an "activate" function.',
  );
}
