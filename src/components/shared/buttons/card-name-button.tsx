import { TruncatedText } from "#/components/shared/truncated-text.tsx";

type CardNameButtonProps = {
  name: string;
  /** The card stands right below the page's title, not in a section with one of its own. */
  isTopLevel?: boolean;
  ariaLabel?: string;
  testId?: string;
};

/** The name on a card that opens details. The card hears the press: with the mouse all of it is the button. */
export function CardNameButton({ name, isTopLevel, ariaLabel, testId }: CardNameButtonProps) {
  const Heading = isTopLevel ? "h2" : "h3";
  return (
    <Heading className="text-contrast flex max-w-full min-w-0 font-sans font-medium">
      <button
        type="button"
        aria-haspopup="dialog"
        aria-label={ariaLabel}
        data-testid={testId}
        className="focus-visible:outline-focus flex min-w-0 cursor-pointer rounded-sm text-start focus-visible:outline-2 focus-visible:outline-offset-2"
      >
        <TruncatedText>{name}</TruncatedText>
      </button>
    </Heading>
  );
}
