import { isRecord } from "#/utils/data/is-record.ts";
import { parseStoredJson, readBrowserStorage, writeBrowserStorage } from "./browser-storage.ts";

/** An OpenAI-compatible service that turns speech into text. Without an address there is none. */
export type TranscriptionEndpoint = { baseUrl: string; apiKey: string; model: string };

/** Asked for when the user has named no model. */
export const DEFAULT_TRANSCRIPTION_MODEL = "whisper-1";

const ENDPOINT_KEY = "velquin-transcription-endpoint";
/** The key goes with the browser's session and never stands beside the rest. */
const API_KEY_KEY = "velquin-transcription-api-key";

const toTrimmedText = (value: unknown) => (typeof value === "string" ? value.trim() : "");

export function readTranscriptionEndpoint(): TranscriptionEndpoint {
  const stored = parseStoredJson(readBrowserStorage("localStorage", ENDPOINT_KEY) ?? "{}");
  if (!isRecord(stored)) return { baseUrl: "", apiKey: "", model: "" };
  return {
    baseUrl: toTrimmedText(stored.baseUrl),
    apiKey: toTrimmedText(readBrowserStorage("sessionStorage", API_KEY_KEY)),
    model: toTrimmedText(stored.model),
  };
}

/** What is not given stays as it is. */
export function writeTranscriptionEndpoint(changes: Partial<TranscriptionEndpoint>): void {
  const { apiKey, ...endpoint } = { ...readTranscriptionEndpoint(), ...changes };
  writeBrowserStorage("localStorage", ENDPOINT_KEY, JSON.stringify(endpoint));
  writeBrowserStorage("sessionStorage", API_KEY_KEY, apiKey);
}
