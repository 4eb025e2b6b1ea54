import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fetchSource } from "./fetch-source.ts";
import { isPublicAddress, refusal, type Source } from "./locate-source.ts";

export type FetchOptions = {
  signal: AbortSignal;
  extensionsPath: string | null;
  fetch?: typeof fetchSource;
};

/** Has the files of a plugin that a link asks for in a folder, as long as they are worked on. */
export async function withLinkedPlugin<Result>(
  plugin: Source,
  { fetch = fetchSource, ...options }: FetchOptions,
  work: (folder: string, revision: string | null) => Promise<Result>,
): Promise<Result> {
  if (!isPublicAddress(plugin.source)) {
    throw refusal(
      plugin.source,
      'Its source has to be "github:owner/repository" or an https address without a password.',
    );
  }
  const directory = await mkdtemp(join(tmpdir(), "plugin-"));
  try {
    const { revision } = await fetch(plugin, directory, options);
    return await work(directory, revision);
  } finally {
    await rm(directory, { recursive: true, force: true });
  }
}
