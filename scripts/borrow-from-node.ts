import * as streams from "node:stream/web";
import { runInThisContext } from "node:vm";

/**
 * A test of the page runs in a context of its own, and Node's modules outside of it. The page gets what
 * only real browsers have, and takes their errors for errors.
 */
Object.assign(globalThis, streams);

const outside: { Error: ErrorConstructor; TypeError: TypeErrorConstructor } =
  runInThisContext("({ Error, TypeError })");
for (const kind of ["Error", "TypeError"] as const) {
  const inside = globalThis[kind];
  const isInstance = inside[Symbol.hasInstance];
  Object.defineProperty(inside, Symbol.hasInstance, {
    // Classes that extend it inherit this.
    value(this: ErrorConstructor, thing: unknown) {
      return isInstance.call(this, thing) || (this === inside && thing instanceof outside[kind]);
    },
  });
}
