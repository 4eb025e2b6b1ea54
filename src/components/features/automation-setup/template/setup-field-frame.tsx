/*
 * Lays out a label, the control, an error and a help text as one group, for one control or
 * several.
 */
import { type ReactNode, useId } from "react";

type SetupFieldFrameProps = {
  label: string;
  /**
   * Only draws the star, which is hidden from screen readers. The control inside has to tell them
   * itself that it is required.
   */
  isRequired: boolean;
  help?: string | undefined;
  error?: string | undefined;
  children: ReactNode;
};

/** What stands around the control of a field, or around several that belong together. */
export function SetupFieldFrame({
  label,
  isRequired,
  help,
  error,
  children,
}: SetupFieldFrameProps) {
  // Unique for each frame, so that every group takes its name from its own label.
  const labelId = useId();
  return (
    <div role="group" aria-labelledby={labelId} className="flex min-w-0 flex-col gap-2.5 text-sm">
      <span>
        <bdi id={labelId}>{label}</bdi>{" "}
        {isRequired && (
          <span aria-hidden className="text-danger">
            *
          </span>
        )}
      </span>
      {children}
      {error && (
        <p role="alert" className="text-danger text-xs">
          <bdi>{error}</bdi>
        </p>
      )}
      {help && (
        <p className="text-muted text-xs">
          <bdi>{help}</bdi>
        </p>
      )}
    </div>
  );
}
