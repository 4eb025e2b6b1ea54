import type { ActiveBackend } from "./backend-registry/backend.ts";
import { assertActiveEnvironment } from "./conversation-service/assert-active-environment.ts";

/** The calls of a service that go to a backend: all that answer later. */
export type Connected<Service> = {
  readonly [
    Name in keyof Service as Service[Name] extends (...args: never[]) => Promise<unknown>
      ? Name
      : never
  ]: Service[Name];
};

/**
 * For operations of several steps. Every call of a service goes to the backend that is active when it
 * begins; what this returns makes the call only while that is still the one where the operation
 * began, and fails otherwise. Reads need it too: what one backend says must not be written to another.
 */
export function connect<Service extends object>(
  environment: ActiveBackend,
  service: Service,
): Connected<Service> {
  return new Proxy(service, {
    get(target, name) {
      const method: unknown = Reflect.get(target, name);
      if (typeof method !== "function") return method;
      return async (...args: unknown[]): Promise<unknown> => {
        assertActiveEnvironment(environment);
        return Reflect.apply(method, target, args);
      };
    },
  });
}
