/*
 * Builds an MSW worker from the handler list; it intercepts nothing until started.
 */
import { setupWorker } from "msw/browser";
import { handlers } from "./handlers.ts";

export const worker = setupWorker(...handlers);
