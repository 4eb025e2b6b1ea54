import { Fragment } from "react";

/**
 * What can't be seen, or changes what is seen: control characters, marks that turn the direction of
 * the text, blanks that are none. An emoji may be made of several characters, and is left whole.
 */
const HIDDEN_CHARACTER =
  /(?![\n\t ]|\r(?:\n|$))(?!(?<=\p{Extended_Pictographic})\uFE0F)(?!(?<=\p{Extended_Pictographic}\uFE0F?)\u200D(?=\p{Extended_Pictographic}))([\p{C}\p{Z}\p{Default_Ignorable_Code_Point}])/u;

const nameCharacter = (character: string) =>
  `U+${character.codePointAt(0)?.toString(16).toUpperCase().padStart(4, "0")}`;

/** A text in which nothing hides: characters that can't be seen stand there by their numbers. */
export function RevealedText({ children }: { children: string }) {
  return children.split(HIDDEN_CHARACTER).map((part, index) => (
    <Fragment key={index}>
      {/* Every other part is what the text was split at. */}
      {index % 2 === 0 ? (
        part
      ) : (
        <mark className="bg-danger-soft text-danger-soft-foreground rounded px-0.5">
          {nameCharacter(part)}
        </mark>
      )}
    </Fragment>
  ));
}
