import { useCallback, useEffect, useRef } from "react";
import { useConversationStore } from "#/stores/conversation-store.ts";
import { useReadConversationFile } from "./use-read-conversation-file.ts";

type PlanFileOptions = {
  conversationId: string | null;
  /** The backend that is read, as its scope key. */
  scope: string;
  subConversationIds: readonly string[];
  /** Of the planning conversation, whose old notes of the plan all come along. */
  isLoadingHistory: boolean;
};

type PlanFile = { filePath: string | undefined; conversationId: string };

/** Keeps the plan on the screen as the planning agent writes it. */
export function usePlanFile(options: PlanFileOptions) {
  const { conversationId, scope, isLoadingHistory } = options;
  const planners = options.subConversationIds.join();
  const { mutateAsync: readFile } = useReadConversationFile();
  const isWaiting = useRef(isLoadingHistory);
  const deferred = useRef<PlanFile | null>(null);
  /** Of what is being read, only this one may still reach the screen. */
  const newest = useRef<PlanFile | null>(null);

  const read = useCallback(
    async (file: PlanFile) => {
      newest.current = file;
      try {
        const plan = await readFile(file);
        if (newest.current === file) useConversationStore.getState().setPlanContent(plan);
      } catch (error) {
        console.error("Failed to read conversation file:", error);
      }
    },
    [readFile],
  );

  useEffect(() => {
    useConversationStore.getState().setPlanContent(null);
  }, [conversationId]);
  useEffect(
    () => () => {
      deferred.current = null;
      newest.current = null;
    },
    [conversationId, scope, planners],
  );
  useEffect(() => {
    isWaiting.current = isLoadingHistory;
    const file = deferred.current;
    if (isLoadingHistory || !file) return;
    deferred.current = null;
    void read(file);
  }, [isLoadingHistory, read]);

  const readPlan = useCallback(
    (filePath: string | undefined, planningConversationId: string) => {
      const file = { filePath, conversationId: planningConversationId };
      if (isWaiting.current) deferred.current = file;
      else void read(file);
    },
    [read],
  );
  return { readPlan };
}
