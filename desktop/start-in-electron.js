// Electron starts here, since its Node may need the loader to run TypeScript.
if (!process.features.typescript) {
  const { register } = await import("tsx/esm/api");
  register();
}
await import("./main.ts");
