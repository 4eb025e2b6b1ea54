import { useEffect, useState } from "react";
import type { SyntaxHighlighterProps } from "react-syntax-highlighter";
import Highlighter from "react-syntax-highlighter/dist/esm/prism-light";
import { useColorTheme } from "#/hooks/page/use-color-theme.ts";
import {
  type Highlighting,
  highlightInBackground,
  recallHighlighting,
} from "./highlight-in-background.ts";
import { PlainCode } from "./plain-code.tsx";
import { renderCodeTokens } from "./render-code-tokens.tsx";
import { SYNTAX_STYLES } from "./syntax-styles.ts";

// Beyond this the page needs too long to draw the tokens, of which there is one for every 4 letters.
const MAX_COLORED_LENGTH = 20_000;

/** The code's tokens, or null while it has no colours. What a growing text has got last is plain. */
function useHighlighting(code: string, language: string): Highlighting {
  const [latest, setLatest] = useState(() => ({
    code,
    tokens: recallHighlighting(code, language) ?? null,
  }));
  const isColorable = code.length <= MAX_COLORED_LENGTH;
  useEffect(() => {
    if (!isColorable) return;
    const request = new AbortController();
    void highlightInBackground(code, language, request.signal).then((tokens) => {
      if (tokens !== undefined) setLatest({ code, tokens });
    });
    return () => request.abort();
  }, [code, language, isColorable]);
  if (!isColorable || !latest.tokens || !code.startsWith(latest.code)) return null;
  const rest = code.slice(latest.code.length);
  return rest ? [...latest.tokens, { type: "text", value: rest }] : latest.tokens;
}

export default function SyntaxHighlighter({
  children,
  language = "text",
  ...props
}: SyntaxHighlighterProps) {
  const style = SYNTAX_STYLES[useColorTheme()];
  const code = [children].flat().join("");
  const tokens = useHighlighting(code, language);
  // Long lines scroll: the keyboard must get there too.
  const tabIndex = props.wrapLongLines ? undefined : 0;
  if (code.length > MAX_COLORED_LENGTH) {
    return (
      <PlainCode tabIndex={tabIndex} {...props}>
        {code}
      </PlainCode>
    );
  }
  return (
    <Highlighter
      // Into an element that is there already, React needs too long to put many new ones.
      key={tokens ? "colored" : "plain"}
      tabIndex={tabIndex}
      renderer={renderCodeTokens}
      {...props}
      style={style}
      language={tokens ? language : "text"}
      astGenerator={{ highlight: () => tokens }}
    >
      {code}
    </Highlighter>
  );
}
