export const REHEARSAL_MODEL = "rehearsal";

const INTRODUCTION = `I am the built-in rehearsal model. No language model is configured, so I only follow simple instructions: "run: COMMAND", "write: PATH" with the text on the lines below, "ask: QUESTION | option | option", "say slowly: TEXT". Choose a model in the settings to have real work done.`;

export function rehearsedReply(text: string): string {
  return `You said: ${text}\n\n${INTRODUCTION}`;
}
