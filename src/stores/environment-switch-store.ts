import { createStore } from "zustand/vanilla";

/** What is shown while the page goes over to another backend or organisation. */
type EnvironmentSwitch = { visible: boolean; target: string };

export const ENVIRONMENT_SWITCH_DURATION_MS = 980;

/** After this time the page can't be seen behind the overlay, and what it shows may change. */
export const ENVIRONMENT_SWITCH_FADE_MS = 400;

const HIDDEN: EnvironmentSwitch = { visible: false, target: "" };

const store = createStore(() => HIDDEN);
let hideTimer: ReturnType<typeof setTimeout> | undefined;

function commit(state: EnvironmentSwitch): void {
  clearTimeout(hideTimer);
  // The styles fade the page by it.
  if (state.visible) document.body.dataset.environmentSwitching = "true";
  else delete document.body.dataset.environmentSwitching;
  store.setState(state, true);
}

export function showEnvironmentSwitch(target: string): void {
  commit({ visible: true, target });
  hideTimer = setTimeout(hideEnvironmentSwitch, ENVIRONMENT_SWITCH_DURATION_MS);
}

export function hideEnvironmentSwitch(): void {
  commit(HIDDEN);
}

export function subscribeEnvironmentSwitch(listener: () => void): () => void {
  return store.subscribe(() => listener());
}

/** The same object until the next change. */
export function getEnvironmentSwitchSnapshot(): EnvironmentSwitch {
  return store.getState();
}
