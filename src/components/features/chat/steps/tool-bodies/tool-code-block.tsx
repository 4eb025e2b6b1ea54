/*
 * Shows code in a highlighted box of limited height, cut short unless the reader has expanded it.
 * The open state comes from the expansion hooks under a nested key, and it decides the shown text,
 * the height of the box and the label of the button. The copy wrapper gets the full `code` in
 * either state.
 */
import { useTranslation } from "react-i18next";
import { cutDetailsText, DETAILS_CUT_LENGTH } from "../details-text.ts";
import { useExpansionState, useNestedExpansionKey } from "../expansion.ts";
import { CopyableCodeBlock } from "#/components/blocks/markdown/copyable-code-block.tsx";
import { ThemedSyntaxHighlighter } from "#/components/shared/syntax-highlighting/themed-syntax-highlighter.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

type ToolCodeBlockProps = {
  code: string;
  language: string;
  /** Shown where there is no code. */
  placeholder?: string;
  /** Lets the reader see what was cut off. It is copied either way. */
  expandable?: boolean;
  wrapLongLines?: boolean;
  expansionKey?: string;
};

export function ToolCodeBlock({
  code,
  language,
  placeholder = "",
  expandable = false,
  wrapLongLines = false,
  expansionKey = "code-block",
}: ToolCodeBlockProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isOpen, toggle } = useExpansionState(useNestedExpansionKey(expansionKey));
  // Both conditions must hold for the full text: a block that is not expandable stays cut even
  // when its stored state is open. Trimming comes last, so short code made only of whitespace
  // becomes empty and falls through to the placeholder.
  const text = (expandable && isOpen ? code : cutDetailsText(code, "…")).trim();
  // With the default placeholder this returns the empty string, which React renders as nothing.
  if (!text) return placeholder && <p className="text-muted font-mono text-xs">{placeholder}</p>;
  return (
    <div className="flex flex-col items-start gap-1">
      <div className="w-full *:my-0">
        <CopyableCodeBlock text={code}>
          <ThemedSyntaxHighlighter
            language={language}
            wrapLongLines={wrapLongLines}
            // It scrolls, so the keyboard must get there too.
            tabIndex={0}
            className={cn("border-border max-h-72 rounded-lg border", isOpen && "max-h-[75vh]")}
            customStyle={{ margin: 0, padding: "0.5rem 0.75rem", fontSize: "12px" }}
          >
            {text}
          </ThemedSyntaxHighlighter>
        </CopyableCodeBlock>
      </div>
      {expandable && code.length > DETAILS_CUT_LENGTH && (
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={toggle}
          className="text-text-secondary hover:text-contrast text-xs"
        >
          {t(isOpen ? I18nKey.BUTTON$COLLAPSE : I18nKey.BUTTON$EXPAND)}
        </button>
      )}
    </div>
  );
}
