import { z } from "zod";
import type { ToolRecord } from "@velquin/agent-server-client";
import type { AgentSession } from "../agent-session.ts";

export type PreparedCall = {
  action: ToolRecord;
  /** Gives the observation. What it throws becomes a failed one. */
  run: (session: AgentSession) => Promise<ToolRecord>;
};

export type Tool = {
  name: string;
  description: string;
  /** The JSON schema of the arguments. */
  parameters: Record<string, unknown>;
  /** Touches nothing outside of the conversation, so the user is never asked about it. */
  harmless: boolean;
  /** Never at the same time as another call: of two edits of a file, one would be lost. */
  runsAlone: boolean;
  /** Reads the arguments of a call. Throws with a sentence for the model. */
  prepare(input: Record<string, unknown>): PreparedCall;
};

/** What a tool found: `text` for the model, and the fields that its observation has besides. */
export type ToolResult = { text: string; is_error?: boolean } & Record<string, unknown>;

export function defineTool<Input extends z.ZodObject>(definition: {
  name: string;
  /** The name that its action and its observation share. */
  kind: string;
  description: string;
  harmless?: boolean;
  runsAlone?: boolean;
  input: Input;
  run: (input: z.infer<Input>, session: AgentSession) => Promise<ToolResult> | ToolResult;
}): Tool {
  const { name, kind, description, harmless = false, runsAlone = false } = definition;
  const { input: schema, run } = definition;
  const { $schema: _, ...parameters } = z.toJSONSchema(schema, {
    io: "input",
    override({ jsonSchema }) {
      // Some models take no formats, and to all of them the largest number says nothing.
      delete jsonSchema.format;
      if (jsonSchema.maximum === Number.MAX_SAFE_INTEGER) delete jsonSchema.maximum;
      if (jsonSchema.minimum === Number.MIN_SAFE_INTEGER) delete jsonSchema.minimum;
    },
  });
  return {
    name,
    description,
    parameters,
    harmless,
    runsAlone,
    prepare(given) {
      // Models write null for what they leave out.
      const present = Object.entries(given).filter(([, value]) => value !== null);
      const parsed = schema.safeParse(Object.fromEntries(present));
      if (!parsed.success) throw new Error(z.prettifyError(parsed.error));
      const action = { kind: `${kind}Action`, ...parsed.data };
      return {
        action,
        run: async (session) => observation(action.kind, await run(parsed.data, session)),
      };
    },
  };
}

/** Whatever is done with the browser, or by the page, is observed in one way. */
function observationKind(actionKind: string): string {
  if (actionKind.startsWith("ClientAction_")) return "ClientToolObservation";
  if (actionKind.startsWith("Browser")) return "BrowserObservation";
  return actionKind.replace(/Action$/, "Observation");
}

function observation(actionKind: string, { text, ...fields }: ToolResult): ToolRecord {
  return {
    kind: observationKind(actionKind),
    is_error: false,
    content: [{ type: "text", text }],
    ...fields,
  };
}

/** The observation of an action that came to nothing. */
export function failedObservation(action: ToolRecord, reason: string): ToolRecord {
  return {
    ...action,
    kind: observationKind(action.kind),
    is_error: true,
    error: reason,
    content: [{ type: "text", text: reason }],
  };
}
