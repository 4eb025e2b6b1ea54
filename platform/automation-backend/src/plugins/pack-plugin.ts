import { execFile } from "node:child_process";
import { readdir } from "node:fs/promises";
import { promisify } from "node:util";
import { hasCode } from "../../../server-kit/src/has-code.ts";
import { refusal } from "../../../server-kit/src/sources/locate-source.ts";
import { CONFIG_FILE } from "../find-archive.ts";

const MAX_BYTES = 32_000_000;

/** The files of a plugin as an archive, without what stands in the way of the user's own values. */
export async function packPlugin(folder: string, source: string): Promise<Buffer> {
  const names = (await readdir(folder)).filter((name) => name !== CONFIG_FILE);
  try {
    const { stdout } = await promisify(execFile)(
      "tar",
      ["--format=pax", "-cf", "-", "-C", folder, "--", ...names],
      { encoding: "buffer", maxBuffer: MAX_BYTES },
    );
    return stdout;
  } catch (error) {
    if (!hasCode(error, "ERR_CHILD_PROCESS_STDIO_MAXBUFFER")) throw error;
    throw refusal(source, `Its program is larger than ${MAX_BYTES / 1_000_000} MB.`);
  }
}
