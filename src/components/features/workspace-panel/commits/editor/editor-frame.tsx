import { type CSSProperties, useEffect, useRef } from "react";
import { useColorTheme } from "#/hooks/use-color-theme.ts";
import { DIFF_EDITOR_THEME_BY_COLOR_THEME } from "./diff-editor-themes.ts";

type Editor = { readonly dom: HTMLElement; destroy: () => void };

type EditorFrameProps = {
  /** A new function means a new text: its editor takes the place of the old one as soon as it is ready. */
  createEditor: () => Promise<Editor>;
};

/** As high as its text, up to a limit. At the end of the text the wheel moves the panel on. */
export function EditorFrame({ createEditor }: EditorFrameProps) {
  const frameRef = useRef<HTMLDivElement>(null);
  const editorRef = useRef<Editor>(null);
  const colors = DIFF_EDITOR_THEME_BY_COLOR_THEME[useColorTheme()];

  useEffect(() => {
    let isWanted = true;
    void createEditor().then((editor) => {
      const frame = frameRef.current;
      if (!isWanted || !frame) {
        editor.destroy();
        return;
      }
      const { scrollTop } = frame;
      editorRef.current?.destroy();
      editorRef.current = editor;
      frame.replaceChildren(editor.dom);
      frame.scrollTop = scrollTop;
    });
    return () => {
      isWanted = false;
    };
  }, [createEditor]);
  useEffect(
    () => () => {
      editorRef.current?.destroy();
      editorRef.current = null;
    },
    [],
  );

  return (
    <div
      ref={frameRef}
      className="max-h-150 overflow-auto bg-(--diff-editor-background) pb-5 font-mono"
      style={colors as CSSProperties}
    />
  );
}
