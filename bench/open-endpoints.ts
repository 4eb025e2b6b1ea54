import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import type { LlmConfig } from "@velquin/agent-server-client";
import {
  openTestGoogle,
  type Totals,
} from "../platform/agent-server/src/models/open-test-google.ts";

/** Google's endpoint, and those of other providers as far as a program plays them. */
export async function openEndpoints(program: string | undefined) {
  const google = await openTestGoogle();
  const child = program
    ? spawn(process.execPath, [program], { stdio: ["ignore", "pipe", "inherit"] })
    : null;
  const address = child && (await readAddress(child));

  return {
    environment: {
      GOOGLE_GEMINI_BASE_URL: google.address,
      ...(address && { ANTHROPIC_BASE_URL: address, OPENAI_BASE_URL: address }),
    },
    /** The address of any other provider has to be typed. */
    configure: (model: string): LlmConfig => ({
      model,
      api_key: "a-key",
      ...(!/^(gemini|anthropic|openai)\//.test(model) && { base_url: address }),
    }),
    async readTotals(): Promise<Totals> {
      if (!address) return google.totals;
      const others = (await (await fetch(new URL("/totals", address))).json()) as Totals;
      const { requests, beginnings, refusals, models } = google.totals;
      return {
        requests: requests + others.requests,
        beginnings: beginnings + others.beginnings,
        refusals: { ...refusals, ...others.refusals },
        models: { ...models, ...others.models },
      };
    },
    async close() {
      child?.kill();
      await google.close();
    },
  };
}

/** The first line of such a program tells where it answers. */
async function readAddress({ stdout }: ChildProcess): Promise<string> {
  const [line] = stdout ? await once(stdout, "data") : [];
  return String(line).trim();
}
