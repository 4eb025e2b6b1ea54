import { TruncatedText } from "#/components/shared/truncated-text.tsx";

type CardNameButtonProps = { name: string; ariaLabel?: string; testId?: string };

/** The name on a card that opens details. The card hears the press: with the mouse all of it is the button. */
export function CardNameButton({ name, ariaLabel, testId }: CardNameButtonProps) {
  return (
    <h3 className="text-contrast flex max-w-full min-w-0 font-medium">
      <button
        type="button"
        aria-haspopup="dialog"
        aria-label={ariaLabel}
        data-testid={testId}
        className="focus-visible:outline-focus flex min-w-0 cursor-pointer rounded-sm text-start focus-visible:outline-2 focus-visible:outline-offset-2"
      >
        <TruncatedText>{name}</TruncatedText>
      </button>
    </h3>
  );
}
