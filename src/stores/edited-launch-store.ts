import { create } from "zustand";
import type { ConversationLaunch } from "./conversation-launch-store.ts";

/** The failed start that the user has gone back to edit. The home page chooses again what it had. */
export const useEditedLaunchStore = create<{ launch: ConversationLaunch | null }>()(() => ({
  launch: null,
}));
