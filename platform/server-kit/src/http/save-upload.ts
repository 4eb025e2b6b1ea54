/*
 * Parses a multipart upload while it arrives and writes one file part straight to disk. The body
 * is piped into the parser, whose file event starts a second pipeline to the target; both must end
 * before the name is given.
 */
import busboy from "busboy";
import { createWriteStream } from "node:fs";
import type { IncomingHttpHeaders } from "node:http";
import type { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { ApiError } from "./route.ts";

/**
 * Streams the field "file" of a multipart form to a new file, half of which stays when it fails. Gives
 * the name that the file had.
 */
export async function saveUpload(
  body: Readable,
  headers: IncomingHttpHeaders,
  target: string,
): Promise<string> {
  const form = openForm(headers);
  let saved: Promise<void> | undefined;
  let name = "";
  form.on("file", (field, file, { filename }) => {
    // A part that nobody reads would stall the parser, so the others are drained.
    if (field !== "file" || saved) return file.resume();
    name = filename ?? "";
    saved = pipeline(file, createWriteStream(target, { flags: "wx", mode: 0o600 }));
    // A failed write must also end the parser, or the body would wait for a part that is no longer
    // read.
    saved.catch((error) => form.destroy(error));
  });
  try {
    await pipeline(body, form);
    if (!saved) throw new ApiError(400, 'The form has no file in a field "file".');
    await saved;
    return name;
  } catch (error) {
    await saved?.catch(() => {});
    const isMalformed = error instanceof Error && error.message === "Malformed part header";
    throw isMalformed ? noForm() : error;
  }
}

function openForm(headers: IncomingHttpHeaders) {
  try {
    return busboy({ headers, defParamCharset: "utf8" });
  } catch {
    throw noForm();
  }
}

const noForm = () => new ApiError(400, "An upload is sent as a multipart form.");
