// The packaged application starts here. Its modules hold plain JavaScript under their TypeScript names.
import { readFileSync } from "node:fs";
import { registerHooks } from "node:module";
import { fileURLToPath } from "node:url";

registerHooks({
  load: (address, context, next) =>
    address.endsWith(".ts")
      ? { format: "module", source: readFileSync(fileURLToPath(address)), shortCircuit: true }
      : next(address, context),
});
await import("./main.ts");
