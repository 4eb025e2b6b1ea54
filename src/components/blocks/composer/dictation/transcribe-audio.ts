/*
 * Posts a recording as a multipart form and resolves to the trimmed text, or throws on an error
 * status.
 */
import { isRecord } from "#/utils/data/is-record.ts";
import {
  DEFAULT_TRANSCRIPTION_MODEL,
  type TranscriptionEndpoint,
} from "#/utils/browser/transcription-endpoint.ts";

/** Asks the user's service what was said. Empty for silence. */
export async function transcribeAudio(
  audio: Blob,
  { baseUrl, apiKey, model }: TranscriptionEndpoint,
): Promise<string> {
  // "audio/mp4;codecs=opus" gives "mp4"; a blob without a type gives no match, and the name
  // becomes "dictation.webm".
  const [, extension] = /^[^/]*\/([^;]+)/.exec(audio.type) ?? [];
  const form = new FormData();
  form.append("file", audio, `dictation.${extension ?? "webm"}`);
  form.append("model", model || DEFAULT_TRANSCRIPTION_MODEL);
  const response = await fetch(`${baseUrl.replace(/\/+$/, "")}/audio/transcriptions`, {
    method: "POST",
    headers: apiKey ? { Authorization: `Bearer ${apiKey}` } : {},
    body: form,
  });
  if (!response.ok) throw new Error(`Transcription failed with status ${response.status}`);
  const answer: unknown = await response.json();
  // An answer of another shape counts as silence, not as a failure.
  return isRecord(answer) && typeof answer.text === "string" ? answer.text.trim() : "";
}
