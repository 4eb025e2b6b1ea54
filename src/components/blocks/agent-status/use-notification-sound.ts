import { useEffect, useEffectEvent } from "react";
import notificationSound from "#/assets/notification.wav";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { AgentState } from "#/types/agent-state.ts";

const CALLS_FOR_USER: ReadonlySet<AgentState> = new Set([
  AgentState.AWAITING_USER_INPUT,
  AgentState.FINISHED,
  AgentState.AWAITING_USER_CONFIRMATION,
]);

let player: HTMLAudioElement | undefined;

function play(): void {
  if (!player) {
    player = new Audio(notificationSound);
    player.volume = 0.5;
  }
  player.currentTime = 0;
  // Browsers refuse until the user has touched the page.
  player.play().catch(() => {});
}

/** Plays when the agent begins to wait for the user, for those who want it. */
export function useNotificationSound(agentState: AgentState): void {
  const { data: settings } = useSettings();
  const playIfWanted = useEffectEvent(() => {
    if (settings?.enable_sound_notifications) play();
  });
  useEffect(() => {
    if (CALLS_FOR_USER.has(agentState)) playIfWanted();
  }, [agentState]);
}
