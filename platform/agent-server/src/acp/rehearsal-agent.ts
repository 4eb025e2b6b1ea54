/*
 * Plays a coding agent over standard input and output, with written instructions in place of a
 * language model. A prompt is stored, read into instructions and followed one by one; its messages
 * and plans are scripted, but its commands run and its files are written. Open sessions live in a
 * map, and what they have heard also goes to a folder, from which a later process can load them.
 * Standard output carries the protocol, so other messages have to go to standard error.
 */
import { exec, spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { Readable, Writable } from "node:stream";
import { setTimeout as sleep } from "node:timers/promises";
import { parseArgs } from "node:util";
import {
  agent,
  type AgentContext,
  type McpServer,
  methods,
  ndJsonStream,
  PROTOCOL_VERSION,
  RequestError,
  type SessionConfigOption,
  type SessionUpdate,
  type ToolCall,
} from "@agentclientprotocol/sdk";
import { z } from "zod";
import { type Instruction, readInstructions } from "../agent/rehearsal/read-instructions.ts";

// A coding agent without a language model, for everybody who wants to see one at work. It follows
// the same instructions as the rehearsal model, and plays the scripts below.
const { values: options } = parseArgs({
  options: {
    /** Works only for who has the variable REHEARSAL_API_KEY. */
    "needs-key": { type: "boolean", default: false },
    /** Where its sessions outlive it, like those of real agents. */
    memory: { type: "string", default: join(homedir(), ".rehearsal-agent") },
  },
});

type Session = {
  id: string;
  cwd: string;
  /**
   * Whether tool calls need permission. The modes shown to the client are derived from it.
   */
  asks: boolean;
  model: string;
  effort: string;
  /** All that it was told so far. */
  heard: string[];
  mcpServers: McpServer[];
  /**
   * Replaced for each prompt, because an aborted controller can't be used again.
   */
  turn: AbortController;
};

const sessions = new Map<string, Session>();
/**
 * Holds for the whole process, not for one session. Without the option needs-key it is true from
 * the start.
 */
let isSignedIn = !options["needs-key"];

/**
 * The two shapes of tool input that are understood. Further keys don't matter, so the name of the
 * tool need not be known.
 */
const Command = z.object({ command: z.string() });
const NewFile = z.object({ path: z.string(), file_text: z.string() });

/**
 * Ids serve as names too, and values get a capital: "quick" is shown as "Quick".
 */
const choice = (id: string, category: string, currentValue: string, values: string[]) =>
  ({
    type: "select",
    id,
    category,
    name: id,
    currentValue,
    options: values.map((value) => ({ value, name: value[0]?.toUpperCase() + value.slice(1) })),
  }) satisfies SessionConfigOption;

/**
 * The effort is offered for the thorough model alone, so a change of model changes the list. The
 * value itself is kept while it is hidden.
 */
const optionsOf = ({ model, effort }: Session): SessionConfigOption[] => [
  choice("model", "model", model, ["quick", "thorough"]),
  ...(model === "thorough" ? [choice("effort", "thought_level", effort, ["low", "high"])] : []),
];

const modesOf = ({ asks }: Session) => ({
  currentModeId: asks ? "default" : "bypassPermissions",
  availableModes: [
    { id: "default", name: "Ask first" },
    { id: "bypassPermissions", name: "Never ask" },
  ],
});

/**
 * Registers a session under its id, in place of one already there. A loaded session brings back
 * what it heard, but starts with the default mode, model and effort.
 */
function openSession(
  id: string,
  { cwd, mcpServers }: Pick<Session, "cwd" | "mcpServers">,
  heard: string[] = [],
): Session {
  const turn = new AbortController();
  const choices = { asks: true, model: "quick", effort: "low" };
  const session = { id, cwd, mcpServers, heard, turn, ...choices };
  sessions.set(id, session);
  return session;
}

function find(id: string): Session {
  const session = sessions.get(id);
  if (!session) throw RequestError.resourceNotFound(id);
  return session;
}

/** One turn, told to the client as it goes on. */
function openTurn(client: AgentContext, session: Session) {
  // Read once, so the new controller of a prompt must be in place before the turn is opened.
  const { signal } = session.turn;
  const tell = (update: SessionUpdate) =>
    client.notify(methods.client.session.update, { sessionId: session.id, update });

  async function type(
    text: string,
    sessionUpdate: "agent_message_chunk" | "agent_thought_chunk",
    pauseMs = 10,
  ): Promise<void> {
    // Splits behind each white space and keeps it: "You said: hi" goes out as "You ", "said: " and
    // "hi". An abort makes the pause reject, which ends the message there.
    for (const word of text.split(/(?<=\s)/)) {
      await tell({ sessionUpdate, content: { type: "text", text: word } });
      await sleep(pauseMs, undefined, { signal });
    }
  }

  // Takes a tool call through its stages: pending, permission if the session asks, in progress,
  // then completed or failed.
  async function call(
    about: Omit<ToolCall, "toolCallId">,
    work: () => Promise<string>,
  ): Promise<void> {
    // The random part keeps calls of the same turn apart, as the number of texts heard doesn't
    // change within it.
    const toolCall = { toolCallId: `call-${session.heard.length}-${randomUUID()}`, ...about };
    const { toolCallId } = toolCall;
    await tell({ sessionUpdate: "tool_call", status: "pending", ...toolCall });
    if (session.asks) {
      // Sends nothing but the id, so the client has to remember the call from the update before.
      const { outcome } = await client.request(methods.client.session.requestPermission, {
        sessionId: session.id,
        toolCall: { toolCallId },
        options: [
          { optionId: "always", name: "Always allow", kind: "allow_always" },
          { optionId: "once", name: "Allow", kind: "allow_once" },
          { optionId: "no", name: "Reject", kind: "reject_once" },
        ],
      });
      // A rejected or cancelled call is marked as failed without doing the work. It throws
      // nothing, and the turn goes on with the next instruction.
      if (outcome.outcome !== "selected" || outcome.optionId === "no") {
        await tell({ sessionUpdate: "tool_call_update", toolCallId, status: "failed" });
        return;
      }
    }
    await tell({ sessionUpdate: "tool_call_update", toolCallId, status: "in_progress" });
    // An error of the work becomes the status and text of the call, and doesn't end the turn.
    const [status, text] = await work().then(
      (output) => ["completed", output] as const,
      (error: unknown) => ["failed", String(error)] as const,
    );
    const output = text
      ? [{ type: "content" as const, content: { type: "text" as const, text } }]
      : [];
    // Content in an update replaces what was sent before, so the diff is sent again along with the
    // output.
    const content = [...(about.content ?? []), ...output];
    await tell({ sessionUpdate: "tool_call_update", toolCallId, status, content });
  }

  const run = (command: string) =>
    call({ title: command, kind: "execute", rawInput: { command } }, async () => {
      // An abort kills the shell and raises "error", which rejects the promise below.
      const child = exec(command, { cwd: session.cwd, signal });
      let output = "";
      for (const stream of [child.stdout, child.stderr]) {
        stream?.on("data", (chunk) => (output += String(chunk)));
      }
      const code = await new Promise((resolve, reject) => {
        // Waits for "close" and not "exit", since the streams may still hold output when the
        // process ends.
        child.once("close", resolve).once("error", reject);
      });
      // The output goes into the error, or it would be lost: "not found" with code 1 gives "not
      // found[Exit code 1]".
      if (code !== 0) throw new Error(`${output}[Exit code ${String(code)}]`);
      return output;
    });

  async function write(path: string, newText: string): Promise<void> {
    const file = join(session.cwd, path);
    // Read before the call is announced, so that the diff is there when permission is asked. A
    // file that can't be read gives null, as for a new one.
    const oldText = await readFile(file, "utf8").catch(() => null);
    const content = [{ type: "diff" as const, path: file, oldText, newText }];
    await call({ title: `Write ${path}`, kind: "edit", content }, async () => {
      await writeFile(file, newText);
      // No text, so the diff alone remains as the content.
      return "";
    });
  }

  async function play(script: string): Promise<void> {
    switch (script) {
      case "plan": {
        // Sends both steps with the same status, so the two calls below show a plan that is first
        // open and then done.
        const plan = (status: "pending" | "completed") =>
          tell({
            sessionUpdate: "plan",
            entries: ["Look around", "Do the work"].map((content) => ({
              content,
              status,
              priority: "medium",
            })),
          });
        await type("This needs a plan.", "agent_thought_chunk");
        await plan("pending");
        return plan("completed");
      }
      case "answer":
        await type("They have said something.", "agent_thought_chunk");
        return type(`You said: ${session.heard.at(-1)}`, "agent_message_chunk");
      case "verdict":
        return type('{"score": 1}', "agent_message_chunk");
      case "recall":
        return type(`I have heard: ${session.heard.join(" / ")}`, "agent_message_chunk");
      case "servers":
        return type(JSON.stringify(session.mcpServers), "agent_message_chunk");
      case "wait":
        // Up to ten minutes, but an abort ends it at once.
        return sleep(600_000, undefined, { signal });
      case "hang": {
        // With a command in a process group of its own, as many agents start them.
        const command = "echo $$ > hanging; exec sleep 600";
        // The shell writes its process id to the file "hanging" and then becomes the sleep, which
        // keeps that id. Being detached, it isn't reached by a signal to this agent's own group.
        spawn("sh", ["-c", command], { cwd: session.cwd, detached: true, stdio: "ignore" });
        // Has no signal, so a cancelled turn doesn't end here, and a client has to use force.
        return sleep(600_000);
      }
      case "chatter":
        // As one word, so that it comes without a pause.
        for (;;) await type("and-so-on-".repeat(10_000), "agent_message_chunk", 0);
      case "die":
        console.error("Something broke in me.");
        // Ends the process in the middle of a turn, with the request unanswered.
        return process.exit(3);
      default:
        throw new Error(`There is no script "${script}".`);
    }
  }

  return async (instruction: Instruction): Promise<void> => {
    // With 200 ms after each word, ten words take about two seconds, and can be cut short between
    // two of them.
    if (instruction.do === "say") return type(instruction.text, "agent_message_chunk", 200);
    if (instruction.do === "fail") throw new RequestError(-32603, instruction.reason);
    if (instruction.do === "play") return play(instruction.script);
    const input: unknown = JSON.parse(instruction.input);
    const command = Command.safeParse(input);
    const file = NewFile.safeParse(input);
    // Tested first: an input that has a path, a text and also a command is written as a file.
    if (file.success) return write(file.data.path, file.data.file_text);
    if (command.success) return run(command.data.command);
    throw new Error(`There is no tool "${instruction.tool}".`);
  };
}

agent({ name: "rehearsal-agent" })
  .onRequest(methods.agent.initialize, () => ({
    protocolVersion: PROTOCOL_VERSION,
    agentInfo: { name: "rehearsal-agent", title: "Rehearsal agent", version: "1" },
    agentCapabilities: { loadSession: true, mcpCapabilities: { http: true } },
    authMethods: [{ id: "rehearsal-api-key", name: "Use REHEARSAL_API_KEY" }],
  }))
  .onRequest(methods.agent.authenticate, () => {
    // Tests that the variable is there, not what it holds. The environment is given at the start,
    // so a client that gets a key later needs a new process.
    if (!process.env.REHEARSAL_API_KEY) throw RequestError.authRequired();
    isSignedIn = true;
  })
  .onRequest(methods.agent.session.new, ({ params }) => {
    if (!isSignedIn) throw RequestError.authRequired();
    const session = openSession(randomUUID(), params);
    return { sessionId: session.id, modes: modesOf(session), configOptions: optionsOf(session) };
  })
  .onRequest(methods.agent.session.load, async ({ params }) => {
    const { sessionId } = params;
    // Whatever keeps the file from being read counts as an unknown session.
    const text = await readFile(join(options.memory, sessionId), "utf8").catch(() => null);
    if (text === null) throw RequestError.resourceNotFound(sessionId);
    // Throws when the file holds something else than a list of strings.
    const session = openSession(sessionId, params, z.array(z.string()).parse(JSON.parse(text)));
    return { modes: modesOf(session), configOptions: optionsOf(session) };
  })
  .onRequest(methods.agent.session.setMode, ({ params }) => {
    // Any mode other than "default" turns the questions off.
    find(params.sessionId).asks = params.modeId === "default";
  })
  .onRequest(methods.agent.session.setConfigOption, ({ params }) => {
    const session = find(params.sessionId);
    // Compared with what is on offer now: "effort" is refused while the model is "quick".
    const option = optionsOf(session).find(({ id }) => id === params.configId);
    const isOffered =
      option?.type === "select" &&
      option.options.some((item) => "value" in item && item.value === params.value);
    if (!isOffered) throw RequestError.invalidParams(params);
    // Relies on the option ids being names of fields in Session; the check above lets no other key
    // through.
    Object.assign(session, { [params.configId]: params.value });
    return { configOptions: optionsOf(session) };
  })
  .onNotification(methods.agent.session.cancel, ({ params }) => find(params.sessionId).turn.abort())
  .onRequest(methods.agent.session.prompt, async ({ params, client }) => {
    const session = find(params.sessionId);
    // Has to come before openTurn, which takes its signal from here.
    session.turn = new AbortController();
    const texts = params.prompt.flatMap((part) => (part.type === "text" ? [part.text] : []));
    // Stored before the work begins, so that a turn that is cancelled or dies is still remembered.
    session.heard.push(...texts);
    await mkdir(options.memory, { recursive: true });
    await writeFile(join(options.memory, session.id), JSON.stringify(session.heard));
    const follow = openTurn(client, session);
    // Around it stands what the agent is told besides.
    const text = texts.findLast((told) => !told.startsWith("<EXTRA_INFO>")) ?? "";
    // A text with this tag quotes a conversation. Instructions in the quotation are not meant for
    // this turn, and a usual script is played.
    const isAboutConversation = text.includes("</user>");
    const instructions = isAboutConversation ? [] : readInstructions(text);
    // Used when there are no instructions; a request for JSON gets the verdict, other texts are
    // repeated.
    const usual = text.includes("Answer with JSON alone") ? "verdict" : "answer";
    try {
      for (const instruction of instructions) {
        await follow(instruction);
        // A command killed by the abort has just been reported as a failed call, so the next
        // instruction would begin without this check.
        session.turn.signal.throwIfAborted();
      }
      if (instructions.length === 0) await follow({ do: "play", script: usual });
    } catch (error) {
      // A cancelled turn is answered with a stop reason and not with an error; real errors still
      // reach the client.
      if (session.turn.signal.aborted) return { stopReason: "cancelled" };
      throw error;
    }
    // Totals for the session, not for the turn: after three texts 3600 tokens and 0.03 dollars.
    const usage = { used: 1200 * session.heard.length, size: 200_000 };
    const cost = { amount: 0.01 * session.heard.length, currency: "USD" };
    // Sent before the answer to the prompt, so that the client has the usage when the turn ends.
    await client.notify(methods.client.session.update, {
      sessionId: session.id,
      update: { sessionUpdate: "usage_update", ...usage, cost },
    });
    return { stopReason: session.turn.signal.aborted ? "cancelled" : "end_turn" };
  })
  .connect(
    ndJsonStream(
      Writable.toWeb(process.stdout),
      Readable.toWeb(process.stdin) as ReadableStream<Uint8Array>,
    ),
  );
