import { EditorView } from "@codemirror/view";
import { useCallback } from "react";
import { EditorFrame } from "./editor-frame.tsx";
import { loadLanguage } from "./load-language.ts";
import { READ_ONLY_EDITOR_OPTIONS } from "./read-only-editor-options.ts";

type TextEditorProps = {
  /** Its name tells the language. */
  file: string;
  text: string;
  /** Of a file that is new, or gone, all lines are. */
  change?: "inserted" | "removed";
};

export function TextEditor({ file, text, change }: TextEditorProps) {
  const createEditor = useCallback(async () => {
    const extensions = [
      READ_ONLY_EDITOR_OPTIONS,
      await loadLanguage(file),
      EditorView.editorAttributes.of({ class: change ? `cm-${change}Text` : "" }),
    ];
    return new EditorView({ doc: text, extensions });
  }, [file, text, change]);
  return <EditorFrame createEditor={createEditor} />;
}
