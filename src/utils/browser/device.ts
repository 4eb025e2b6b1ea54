export function isMobileDevice(): boolean {
  return /Android|webOS|iPhone|iPad|iPod|BlackBerry|IEMobile|Opera Mini/i.test(navigator.userAgent);
}

export function isMacPlatform(): boolean {
  return (
    typeof navigator !== "undefined" &&
    /Macintosh|Mac OS X|iPhone|iPad|iPod/.test(navigator.userAgent)
  );
}

/** Whether fingers are the usual way to point, so that nothing may appear on hover only. */
export function isTouchPrimaryDevice(): boolean {
  if (isMobileDevice()) return true;
  const hasTouch = "ontouchstart" in window || navigator.maxTouchPoints > 0;
  if (!hasTouch) return false;
  return typeof window.matchMedia !== "function" || !window.matchMedia("(pointer: fine)").matches;
}
