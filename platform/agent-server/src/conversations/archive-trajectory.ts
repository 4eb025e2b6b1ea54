import { createReadStream } from "node:fs";
import { join } from "node:path";
import { Readable } from "node:stream";
import { Zip, ZipDeflate } from "fflate";
import { type Conversation, EVENTS_FILE } from "./conversation.ts";

/** A zip archive with what the API tells about the conversation, and its events, one a line. */
export function archiveTrajectory(conversation: Conversation): Readable {
  return Readable.from(archive(conversation), { objectMode: false });
}

async function* archive(conversation: Conversation): AsyncGenerator<Uint8Array> {
  let ready: Uint8Array[] = [];
  const zip = new Zip((error, data) => {
    if (error) throw error;
    ready.push(data);
  });
  const takeReady = () => {
    const chunks = ready;
    ready = [];
    return chunks;
  };

  const about = new ZipDeflate("conversation.json");
  zip.add(about);
  // The address of an MCP server may hold its key, and archives are passed on.
  const description = JSON.stringify(conversation.info, null, 2);
  about.push(Buffer.from(conversation.mask().hide(description)), true);

  const events = new ZipDeflate(EVENTS_FILE);
  zip.add(events);
  for await (const chunk of createReadStream(join(conversation.folder, EVENTS_FILE))) {
    events.push(chunk as Buffer);
    yield* takeReady();
  }
  events.push(new Uint8Array(), true);
  zip.end();
  yield* takeReady();
}
