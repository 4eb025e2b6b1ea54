import type { ActiveBackend } from "./backend-registry/backend.ts";
import { assertActiveEnvironment } from "./conversation-service/assert-active-environment.ts";

/**
 * For operations of several steps. Every call of a service goes to the backend that is active when it
 * begins; what this returns makes the call only while that is still the one where the operation
 * began. Reads need it too: what one backend says must not be written to another.
 */
export function bindToEnvironment(environment: ActiveBackend) {
  return async <Result>(step: () => Promise<Result>): Promise<Result> => {
    assertActiveEnvironment(environment);
    return step();
  };
}
