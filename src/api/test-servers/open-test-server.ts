import { inject, onTestFinished } from "vitest";

async function ask(method: "POST" | "DELETE", path: string, body: unknown): Promise<string> {
  const address = inject("testServersAddress") + path;
  const answer = await fetch(address, { method, body: JSON.stringify(body) });
  const text = await answer.text();
  if (!answer.ok) throw new Error(text);
  return text;
}

/** Starts a server beside the tests. It ends with the test, or with a call of `close` before. */
export async function openTestServer(kind: "agent-server" | "cloud", options: unknown) {
  const address = await ask("POST", `/${kind}`, options);
  const close = async () => {
    await ask("DELETE", "", address);
  };
  onTestFinished(close);
  return { address, close };
}
