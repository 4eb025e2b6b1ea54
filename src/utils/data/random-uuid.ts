import { v4 } from "uuid";

/** Also works over plain HTTP from another machine, where a page lacks `crypto.randomUUID`. */
export function randomUUID(): string {
  return v4();
}
