/** No model at all: the agent follows instructions that stand in the user's messages. */
export const REHEARSAL_MODEL = "rehearsal/rehearsal";

/** Profiles of older installations have it without a provider. */
export const isRehearsalModel = (model: string): boolean =>
  [REHEARSAL_MODEL, "rehearsal"].includes(model);

const INTRODUCTION = `I am the built-in rehearsal model. I don't think, I only follow simple instructions: "run: COMMAND", "write: PATH" with the text on the lines below, "open: ADDRESS", "ask: QUESTION | option | option", "say slowly: TEXT". Choose another model in the settings to have real work done.`;

export function rehearsedReply(text: string): string {
  return `You said: ${text}\n\n${INTRODUCTION}`;
}
