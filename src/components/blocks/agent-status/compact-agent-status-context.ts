import { createContext } from "react";

/** Set where the text of the status would only repeat what the messages above it say. */
export const CompactAgentStatusContext = createContext(false);
