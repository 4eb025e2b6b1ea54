/*
 * Bundles the CodeMirror extensions that the single text and both sides of a comparison share:
 * read-only state, line numbers, wrapping, colours and one key. The colours are CSS variables,
 * which the frame around the editor sets, so a change of colour theme needs no new editor. Enter
 * is free for opening folds because the text can't be edited.
 */
import { HighlightStyle, syntaxHighlighting } from "@codemirror/language";
import { EditorState, type Extension } from "@codemirror/state";
import {
  EditorView,
  highlightActiveLine,
  highlightActiveLineGutter,
  highlightSpecialChars,
  keymap,
  lineNumbers,
} from "@codemirror/view";
import { tags } from "@lezer/highlight";

/**
 * color("text") gives "var(--diff-editor-text)"; the browser looks up the value when it paints,
 * not when the theme is defined.
 */
const color = (name: string) => `var(--diff-editor-${name})`;

/**
 * "&" is the editor's own element. The library marks the sides of a comparison with cm-merge-a and
 * cm-merge-b, while cm-removedText and cm-insertedText come from TextEditor, where every line
 * takes the colour. The active line stays transparent until the editor has the focus, so that two
 * editors side by side don't both seem to hold the cursor.
 */
const theme = EditorView.theme({
  "&": { backgroundColor: color("background"), color: color("text"), fontSize: "12px" },
  "&.cm-focused": { outline: "none" },
  ".cm-scroller": { fontFamily: "inherit", lineHeight: "18px" },
  ".cm-content": { padding: "0", caretColor: color("text") },
  ".cm-gutters": {
    backgroundColor: color("background"),
    color: color("line-number"),
    border: "none",
  },
  ".cm-activeLine, .cm-activeLineGutter": { backgroundColor: "transparent" },
  "&.cm-focused .cm-activeLine": { backgroundColor: color("current-line") },
  "&.cm-focused .cm-activeLineGutter": { color: color("active-line-number") },
  ".cm-content ::selection": { backgroundColor: color("inactive-selection") },
  "&.cm-focused .cm-content ::selection": { backgroundColor: color("selection") },
  "&.cm-merge-a .cm-line.cm-changedLine, &.cm-removedText .cm-line": {
    backgroundColor: color("removed-line"),
  },
  "&.cm-merge-b .cm-line.cm-changedLine, &.cm-insertedText .cm-line": {
    backgroundColor: color("inserted-line"),
  },
  "&.cm-merge-a .cm-changedText": { background: color("removed-text") },
  "&.cm-merge-b": { borderInlineStart: `1px solid ${color("border")}` },
  "&.cm-merge-b .cm-changedText": { background: color("inserted-text") },
  ".cm-collapsedLines": {
    padding: "3px 10px",
    color: color("line-number"),
    background: color("current-line"),
    // The library's own signs are in few fonts.
    "&:before, &:after": { content: '"⋯"' },
  },
});

const highlighting = HighlightStyle.define([
  {
    tag: [tags.comment, tags.meta],
    color: color("comment"),
    fontStyle: "var(--diff-editor-comment-style)",
  },
  {
    tag: [tags.keyword, tags.tagName, tags.bool, tags.null, tags.heading],
    color: color("keyword"),
    fontWeight: "var(--diff-editor-keyword-weight)",
  },
  { tag: [tags.string, tags.regexp, tags.attributeValue], color: color("string") },
  { tag: [tags.number, tags.unit, tags.color], color: color("number") },
  { tag: [tags.typeName, tags.className, tags.namespace], color: color("type") },
  { tag: [tags.punctuation, tags.operator], color: color("delimiter") },
]);

/** The keyboard can't reach the button of a fold: Enter opens the one that is nearest to the cursor. */
function openNearestFold(view: EditorView): boolean {
  // The head is the end of the selection that moves, so with a selected range the distance counts
  // from where the cursor is.
  const { head } = view.state.selection.main;
  // Only folds that are in the DOM are found, and only those of this editor, not of the other
  // side.
  const folds = [...view.dom.querySelectorAll<HTMLElement>(".cm-collapsedLines")];
  const distanceTo = (fold: HTMLElement) => Math.abs(view.posAtDOM(fold) - head);
  // Distances are in characters of the document, not in pixels. With the cursor at 120, a fold at
  // 100 wins over one at 200. Without folds, nearest is undefined.
  const [nearest] = folds.toSorted((one, other) => distanceTo(one) - distanceTo(other));
  nearest?.click();
  // False tells the keymap that Enter was not handled, so other bindings for it get their turn.
  return nearest !== undefined;
}

/** A text that is read, selected and copied with the keys of an editor. */
export const READ_ONLY_EDITOR_OPTIONS: Extension = [
  EditorState.readOnly.of(true),
  // No keyboard on the screen of a phone.
  EditorView.contentAttributes.of({ inputmode: "none" }),
  EditorView.lineWrapping,
  lineNumbers(),
  highlightSpecialChars(),
  highlightActiveLine(),
  highlightActiveLineGutter(),
  keymap.of([{ key: "Enter", run: openNearestFold }]),
  syntaxHighlighting(highlighting),
  theme,
];
