import { getActiveBackend } from "./active-backend-store.ts";
import { offers } from "./backend-offers.ts";

const hasFullProfiles = () => offers(getActiveBackend().backend, "profilesOnly");

/** Whether an agent profile of the active backend can hold a choice of secrets. */
export const supportsProfileSecretRefs = hasFullProfiles;

/** … words of its own for the system prompt. */
export const supportsProfileSystemPrompt = hasFullProfiles;

/** … a choice of tools. */
export const supportsProfileToolCatalog = hasFullProfiles;

/** … a choice of skills. */
export const supportsProfileSkills = hasFullProfiles;

/** … a model router. Other backends have one for all their conversations. */
export const usesProfileScopedRouters = hasFullProfiles;
