import toast from "react-hot-toast";

/** What is over sooner needs no word. */
const DELAY_MS = 600;
/** Whatever appears stays long enough to be read. */
const MIN_VISIBLE_MS = 700;

/** Returns the function that takes the toast away again, at once when something else is to be read. */
export function showLateToast(text: string): (options?: { isUrgent: boolean }) => void {
  let shown: { id: string; at: number } | undefined;
  const timer = setTimeout(() => {
    shown = { id: toast.loading(text), at: Date.now() };
  }, DELAY_MS);
  return ({ isUrgent } = { isUrgent: false }) => {
    clearTimeout(timer);
    if (!shown) return;
    const { id, at } = shown;
    const rest = at + MIN_VISIBLE_MS - Date.now();
    if (isUrgent || rest <= 0) toast.dismiss(id);
    else setTimeout(() => toast.dismiss(id), rest);
  };
}
