import { CircleX } from "lucide-react";
import type { ReactNode } from "react";
import { resolveValue, ToastBar, Toaster as ToastList, type ToastOptions } from "react-hot-toast";

const TOAST_OPTIONS: ToastOptions = {
  position: "top-right",
  style: {
    maxWidth: 400,
    border: "1px solid var(--vq-border-input)",
    borderRadius: "var(--vq-radius)",
    background: "var(--vq-color-tertiary)",
    color: "var(--vq-contrast)",
  },
};

/** Below the buttons in the headers of pages: after one of them the user may want the next. */
const LIST_STYLE = { top: "4rem" };

function ErrorToastContent({ message }: { message: ReactNode }) {
  return (
    <span className="flex gap-2">
      {/* As far down as the middle of the first line. */}
      <CircleX aria-hidden size={16} className="text-status-error mt-0.5 shrink-0" />
      {message}
    </span>
  );
}

/** Where the notices of `utils/toasts` appear. The page has one. */
export function Toaster() {
  return (
    <ToastList toastOptions={TOAST_OPTIONS} containerStyle={LIST_STYLE}>
      {(toast) => {
        const text = (
          <span className="min-w-0 flex-1 text-sm wrap-anywhere whitespace-pre-wrap">
            {resolveValue(toast.message, toast)}
          </span>
        );
        const content =
          toast.type === "error"
            ? { icon: null, message: <ErrorToastContent message={text} /> }
            : { message: text };
        return <ToastBar toast={{ ...toast, ...content }} />;
      }}
    </ToastList>
  );
}
