import type { ComponentType } from "react";

/** The dialog that saves the conversation as a document. */
export type TranscriptExport = ComponentType<{ onClose: () => void }>;
