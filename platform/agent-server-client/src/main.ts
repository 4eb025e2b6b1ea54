export type * from "./records/event.ts";
export type * from "./records/stream-frame.ts";
export * from "./records/conversation.ts";
