import { createReadStream } from "node:fs";
import { join } from "node:path";
import { Readable } from "node:stream";
import { Zip, ZipDeflate } from "fflate";
import { type Conversation, EVENTS_FILE } from "./conversation.ts";

/** A zip archive with what the API tells about the conversation, and its events, one a line. */
export function archiveTrajectory(conversation: Conversation): Readable {
  return Readable.from(archive(conversation), { objectMode: false });
}

async function* archive({ info, folder }: Conversation): AsyncGenerator<Uint8Array> {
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
  about.push(Buffer.from(JSON.stringify(info, null, 2)), true);

  const events = new ZipDeflate(EVENTS_FILE);
  zip.add(events);
  for await (const chunk of createReadStream(join(folder, EVENTS_FILE))) {
    events.push(chunk as Buffer);
    yield* takeReady();
  }
  events.push(new Uint8Array(), true);
  zip.end();
  yield* takeReady();
}
