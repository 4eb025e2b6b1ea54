import type { SecretBox } from "../../server-kit/src/secrets/secret-box.ts";
import { API_PREFIX } from "./context.ts";

/** Below the address of the service. */
export const keyValuePath = (automationId: string) => `${API_PREFIX}/v1/${automationId}/kv`;

/** Opens the store of one automation, and nothing else. */
export const keyValueToken = (secrets: SecretBox, automationId: string) =>
  secrets.sign(`key-value store of ${automationId}`);
