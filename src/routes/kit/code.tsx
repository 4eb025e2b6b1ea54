/*
 * Passes fixed code samples to the syntax highlighter, to show its colours by language and its
 * options: line numbers, wrapped lines, another wrapping tag and a language name that is made up.
 */
import { Specimen } from "#/routes/kit/layout/specimen.tsx";
import { ThemedSyntaxHighlighter } from "#/components/shared/syntax-highlighting/themed-syntax-highlighter.tsx";

export const title = "Code";

/**
 * The sample sits in a template literal, so the backslash in split is doubled; with a single one
 * the sample would contain a real line break inside the quotes.
 */
const TYPESCRIPT = `import { readFile } from "node:fs/promises";

/** The first line that matches. */
export async function findLine(path: string, pattern: RegExp): Promise<string | null> {
  const text = await readFile(path, "utf8");
  return text.split("\\n").find((line) => pattern.test(line)) ?? null; // 1 of n
}

class Counter<T extends object> {
  #count = 0x10;
  static isReady = true;
}`;

const HTML = `<!doctype html>
<section class="card" hidden>
  <!-- Filled in by the page -->
  <a href="https://example.com?a=1&amp;b=2">Read more</a>
</section>`;

/**
 * The space before "listen" is part of the format: it marks an unchanged line, as minus and plus
 * mark a removed and an added one.
 */
const DIFF = `@@ -1,3 +1,3 @@
-const port = 8000;
+const port = Number(process.env.PORT);
 listen(port);`;

/**
 * $file can stand here as it is, because a template literal only replaces a dollar sign followed
 * by a brace. Written with braces, it would need a backslash.
 */
const SHELL = `#!/bin/sh
for file in *.log; do
  gzip --best "$file" && echo "packed $file"
done`;

/**
 * The samples are passed as string expressions and not as JSX text, since JSX would collapse their
 * line breaks and indentation.
 */
export default function Code() {
  return (
    <div className="grid gap-6 lg:grid-cols-2">
      <Specimen label="tsx, with line numbers" className="items-stretch">
        <ThemedSyntaxHighlighter language="tsx" showLineNumbers>
          {TYPESCRIPT}
        </ThemedSyntaxHighlighter>
      </Specimen>
      <div className="flex min-w-0 flex-col gap-6">
        <Specimen label="html" className="items-stretch">
          <ThemedSyntaxHighlighter language="html">{HTML}</ThemedSyntaxHighlighter>
        </Specimen>
        <Specimen label="diff" className="items-stretch">
          <ThemedSyntaxHighlighter language="diff">{DIFF}</ThemedSyntaxHighlighter>
        </Specimen>
      </div>
      <Specimen
        label="sh, long lines wrapped, in a block with large corners"
        className="items-stretch"
      >
        <ThemedSyntaxHighlighter language="sh" wrapLongLines PreTag="div" className="rounded-lg">
          {SHELL}
        </ThemedSyntaxHighlighter>
      </Specimen>
      <Specimen label="a language that no grammar knows" className="items-stretch">
        <ThemedSyntaxHighlighter language="klingon">{"Qapla' batlh je"}</ThemedSyntaxHighlighter>
      </Specimen>
    </div>
  );
}
