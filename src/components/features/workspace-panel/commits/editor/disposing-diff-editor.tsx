import { MergeView } from "@codemirror/merge";
import { useCallback } from "react";
import { compareInBackground } from "./compare-in-background.ts";
import { EditorFrame } from "./editor-frame.tsx";
import { loadLanguage } from "./load-language.ts";
import { READ_ONLY_EDITOR_OPTIONS } from "./read-only-editor-options.ts";

type DisposingDiffEditorProps = {
  /** Its name tells the language. */
  file: string;
  original: string;
  modified: string;
};

/** The editor counts every break as one letter. */
const unifyBreaks = (text: string) => text.replace(/\r\n?/g, "\n");

/** Two texts side by side, without what they have in common. */
export function DisposingDiffEditor({ file, original, modified }: DisposingDiffEditorProps) {
  const createEditor = useCallback(async () => {
    const texts = { original: unifyBreaks(original), modified: unifyBreaks(modified) };
    const [changes, language] = await Promise.all([compareInBackground(texts), loadLanguage(file)]);
    const extensions = [READ_ONLY_EDITOR_OPTIONS, language];
    return new MergeView({
      a: { doc: texts.original, extensions },
      b: { doc: texts.modified, extensions },
      gutter: false,
      collapseUnchanged: {},
      // The library works on the list that it is given.
      diffConfig: { override: () => [...changes] },
    });
  }, [file, original, modified]);
  return <EditorFrame createEditor={createEditor} />;
}
