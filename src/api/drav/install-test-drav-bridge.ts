import { onTestFinished } from "vitest";
import type { DravBridge } from "./get-drav-bridge.ts";

/** Gives the page a bridge with the operations that the test expects to be called. */
export function installTestDravBridge(operations: Partial<DravBridge>): void {
  globalThis.dravBridge = operations as DravBridge;
  onTestFinished(() => {
    globalThis.dravBridge = undefined;
  });
}
