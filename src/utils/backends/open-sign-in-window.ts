export type SignInWindow = {
  /** The browser has refused to open it, so that there is nothing to show. */
  isBlocked: boolean;
  show: (address: string) => void;
  /** Unless it shows a page already. */
  close: () => void;
};

/**
 * A blank window that can be sent to a page later. Browsers only open one while they handle the
 * user's press, and at that moment nobody knows the address yet.
 */
export function openSignInWindow(): SignInWindow {
  let popup = window.open("about:blank", "_blank");
  if (!popup) console.warn("Popup blocked - user will need to use manual link");
  return {
    isBlocked: !popup,
    show(address) {
      if (!popup || popup.closed) return;
      try {
        // The page that comes now is a stranger's, and must not lead this one elsewhere.
        popup.opener = null;
        popup.location.replace(address);
      } catch {
        window.open(address, "_blank", "noopener,noreferrer");
      }
      // From here on it is the user's: browsers let nobody else close it.
      popup = null;
    },
    close: () => popup?.close(),
  };
}
