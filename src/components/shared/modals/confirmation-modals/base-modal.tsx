/*
 * Holds the parts of a simple modal, namely title, description and button, and a ready arrangement
 * of them. The parts can also be used alone, for a modal that needs a form or another layout. None
 * of them opens or closes anything; that stays with the caller's click handlers and the backdrop
 * around them.
 */
import type { ReactNode } from "react";
import { MODAL_MAX_WIDTH_VIEWPORT, ModalBody } from "#/components/shared/modals/modal-body.tsx";
import { modalTitleClassName } from "#/utils/classes/modal-classes.ts";
import { cn } from "#/utils/cn.ts";

export function BaseModalTitle({
  title,
  id,
  className,
}: {
  title: ReactNode;
  id?: string;
  className?: string;
}) {
  return (
    <span id={id} className={cn(modalTitleClassName, className)}>
      {title}
    </span>
  );
}

export function BaseModalDescription({
  description,
  children,
}: {
  description?: ReactNode;
  children?: ReactNode;
}) {
  // Children win over the description, which shows when they are empty.
  return <span className="text-modal-description text-sm">{children || description}</span>;
}

type BaseModalButtonProps = {
  testId?: string;
  variant?: "default" | "text-like";
  onClick?: () => void;
  text: ReactNode;
  className?: string;
  icon?: ReactNode;
  /**
   * Anything but "submit" comes out as a plain button, which leaves the form around it alone.
   */
  type?: "button" | "submit" | "reset";
  disabled?: boolean;
  /** Tells the form that the button submits which one it was. */
  intent?: string;
};

export function BaseModalButton({
  testId,
  variant = "default",
  onClick,
  text,
  className,
  icon,
  type = "button",
  disabled,
  intent,
}: BaseModalButtonProps) {
  // The name is set only along with an intent. A submit button with the intent "delete" adds
  // intent=delete to the form's data, and only the button that was pressed does so, which lets one
  // form tell several buttons apart.
  return (
    <button
      data-testid={testId}
      type={type === "submit" ? "submit" : "button"}
      onClick={onClick}
      disabled={disabled}
      name={intent && "intent"}
      value={intent}
      className={cn(
        variant === "default" && "rounded-sm py-2.5 text-sm font-normal",
        variant === "text-like" && "text-xs leading-4",
        icon && "flex items-center justify-center gap-2",
        disabled && "cursor-not-allowed opacity-50",
        className,
      )}
    >
      {icon}
      {text}
    </button>
  );
}

/** A title, a sentence and a column of buttons, to be put inside a backdrop. */
export function BaseModal({
  testId,
  title,
  description,
  buttons,
}: {
  testId?: string;
  title: ReactNode;
  description: ReactNode;
  /**
   * The text is also the key in the list, so no two buttons of a modal may share one.
   */
  buttons: { text: string; onClick: () => void; className?: string }[];
}) {
  // The buttons get no type here and so are plain ones, which act through their click handlers
  // alone.
  return (
    <ModalBody testID={testId} className={MODAL_MAX_WIDTH_VIEWPORT}>
      <div className="flex flex-col gap-2 self-start">
        <BaseModalTitle title={title} />
        <BaseModalDescription description={description} />
      </div>
      <div className="flex w-full flex-col gap-2">
        {buttons.map(({ text, onClick, className }) => (
          <BaseModalButton key={text} text={text} onClick={onClick} className={className} />
        ))}
      </div>
    </ModalBody>
  );
}
