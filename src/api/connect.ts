import { getActiveBackend } from "./backend-registry/active-backend-store.ts";
import type { ActiveBackend } from "./backend-registry/backend.ts";
import { assertActiveEnvironment } from "#/api/backend-registry/assert-active-environment.ts";

/** The calls of a service that go to a backend: all that answer later. */
export type Connected<Service> = {
  readonly [
    Name in keyof Service as Service[Name] extends (...args: never[]) => Promise<unknown>
      ? Name
      : never
  ]: Service[Name];
};

type Calls = Record<string, (...args: never[]) => Promise<unknown>>;
type Open = (active: ActiveBackend) => object;

const openings = new WeakMap<object, Open>();

/** Asks for the backend when a call begins, not before. The call then ends there. */
function callOn(open: Open, getBackend: () => ActiveBackend): object {
  const call = async (name: PropertyKey, args: unknown[]): Promise<unknown> => {
    const service = open(getBackend());
    return Reflect.apply(Reflect.get(service, name), service, args);
  };
  return new Proxy(
    {},
    {
      get(added, name) {
        // With a `then` it would pass for a promise wherever it is awaited or returned.
        if (name in added || name === "then") return Reflect.get(added, name);
        return (...args: unknown[]) => call(name, args);
      },
    },
  );
}

/**
 * A service that `open` makes for one backend, whatever its kind. Called by itself it goes to the
 * active one; `connect` hands it another. What doesn't wait for a backend is added with
 * `Object.assign`.
 */
export function defineService<Service extends Calls>(
  open: (active: ActiveBackend) => Service,
): Service {
  const service = callOn(open, getActiveBackend);
  openings.set(service, open);
  return service as Service;
}

/**
 * For operations of several steps, and for reads: what one backend says must not be written to
 * another. Every call goes to the backend where the operation began, and fails when that is no longer
 * the active one as it begins.
 */
export function connect<Service extends object>(
  environment: ActiveBackend,
  service: Service,
): Connected<Service> {
  const open = openings.get(service) ?? (() => service);
  return callOn(open, () => {
    assertActiveEnvironment(environment);
    return environment;
  }) as Connected<Service>;
}
