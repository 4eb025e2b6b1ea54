/*
 * Renders one long Markdown sample twice: once complete, and on request as a stream that grows and
 * starts again. The checkbox mounts and unmounts the streaming part, which starts and stops its
 * timer. Both pass the same text to the same renderer, so their output can be compared.
 */
import { useEffect, useState } from "react";
import { SpecimenGroup } from "#/routes/kit/layout/specimen.tsx";
import { MarkdownRenderer } from "#/components/blocks/markdown/markdown-renderer.tsx";

export const title = "Markdown";

/**
 * Backticks and backslashes are escaped because this is a template literal: "\\/" in the code
 * block reaches the renderer as "\/". The blank lines matter too, since they separate Markdown
 * blocks and let Markdown inside the raw HTML be parsed.
 */
const SAMPLE = `# Reading the address once

The router read its address **twice**: once in \`useAddress\` and again in the *effect*. I changed
three files, ~~one~~ two of them in \`src/routes\`. See [the notes](https://example.com/notes).

## What changed

1. The address is read when the page opens
2. The effect takes it from there
   - without a second render
   - and without a flash

- [x] Tests pass
- [ ] Changelog

\`\`\`ts
export function readAddress(location: Location): Address {
  const [, id = ""] = /^\\/conversations\\/([^/]+)/.exec(location.pathname) ?? [];
  return { id, query: new URLSearchParams(location.search) }; // one place only
}
\`\`\`

### Sizes

| File | Before | After | Note |
| --- | ---: | ---: | --- |
| \`router.ts\` | 12.4 KB | 9.1 KB | reads the address once |
| \`effect.ts\` | 3.0 KB | 2.2 KB | takes it as an argument, which keeps it free of the window object and lets tests hand in any address they like |
| \`address.test.ts\` | none | 1.4 KB | new |

\`\`\`mermaid
flowchart LR
  page[Page opens] --> read[Read the address]
  read --> known{Is it known?}
  known -->|yes| show[Show the conversation]
  known -->|no| home[Go home]
\`\`\`

> The best request is the one that is never sent.

> [!NOTE]
> Addresses without an id lead home.

> [!TIP]
> Press **Ctrl K** and type a few letters of its title.

> [!IMPORTANT]
> Restart the server for the new \`PORT\`.

> [!WARNING]
> Old links keep working until the next version.

> [!CAUTION]
> This deletes the branch.

---

#### Raw HTML

<details><summary>The full log</summary>

Nothing unusual: press <kbd>Esc</kbd> to close it, H<sub>2</sub>O, <mark>marked</mark>.

</details>

##### Plain code

\`\`\`
$ npm test
42 passed, 0 failed
\`\`\`
`;

/**
 * The timer waits 1000 / 40 = 25 ms between steps.
 */
const WORDS_A_SECOND = 40;

/** The sample, arriving word by word, over and over. */
function useStreamedSample(): string {
  const [length, setLength] = useState(0);
  // The updater gets the current length from React, so the effect needs no dependencies and a
  // single timer serves the whole life of the component.
  useEffect(() => {
    const timer = setInterval(
      () =>
        setLength((current) => {
          // Searching starts one past the current position, or the same space would be found
          // forever. From 0 the length goes to 1 ("#"), then to 9 ("# Reading").
          const end = SAMPLE.indexOf(" ", current + 1);
          // Past the last space indexOf gives -1, and the rest of the text appears in one step.
          // The tick after that starts over at 0.
          return current === SAMPLE.length ? 0 : end < 0 ? SAMPLE.length : end;
        }),
      1000 / WORDS_A_SECOND,
    );
    return () => clearInterval(timer);
  }, []);
  return SAMPLE.slice(0, length);
}

/**
 * Being a component of its own, it keeps the frequent updates away from the complete sample above
 * it.
 */
function StreamedSample() {
  return (
    <MarkdownRenderer content={useStreamedSample()} includeStandard includeHeadings streaming />
  );
}

export default function Markdown() {
  const [isStreaming, setIsStreaming] = useState(false);
  return (
    <SpecimenGroup title="An answer">
      <div className="w-full max-w-3xl text-sm">
        <MarkdownRenderer content={SAMPLE} includeStandard includeHeadings />
      </div>
      <div className="w-full max-w-3xl text-sm">
        <label className="text-muted mb-4 flex items-center gap-2">
          <input
            type="checkbox"
            checked={isStreaming}
            onChange={() => setIsStreaming(!isStreaming)}
          />
          The same, streaming
        </label>
        {isStreaming && <StreamedSample />}
      </div>
    </SpecimenGroup>
  );
}
