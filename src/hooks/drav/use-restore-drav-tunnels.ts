/** True while the way to the managed agent that the tab works with is being opened again. */
export function useRestoreDravTunnels(): boolean {
  return false;
}
