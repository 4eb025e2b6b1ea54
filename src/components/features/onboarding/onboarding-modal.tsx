import { useEffect } from "react";

/** Welcomes a new user. There is nothing to set up yet, so it is over at once. */
export function OnboardingModal({ onClose }: { onClose: () => void }) {
  useEffect(() => onClose(), [onClose]);
  return null;
}
