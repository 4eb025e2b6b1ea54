/*
 * Holds the table that both halves of an alert read: the parser plugin builds its marker pattern
 * from the kinds, and MarkdownBlockquote finds the label, icon and colours by the same kind.
 */
import {
  Info,
  Lightbulb,
  type LucideIcon,
  MessageSquareWarning,
  OctagonAlert,
  TriangleAlert,
} from "lucide-react";

type MarkdownAlertVariant = {
  /**
   * Must be plain small letters: it goes unescaped into the pattern, and is compared with class
   * names in small letters. "[!NOTE]" becomes the class "markdown-alert-note", which finds "note".
   */
  kind: string;
  label: string;
  Icon: LucideIcon;
  className: string;
};

/** The five alerts that GitHub knows. Their labels are part of the text, which is in one language. */
export const MARKDOWN_ALERT_VARIANTS: readonly MarkdownAlertVariant[] = [
  {
    kind: "note",
    label: "Note",
    Icon: Info,
    className: "border-markdown-alert-note bg-markdown-alert-note/5 text-markdown-alert-note",
  },
  {
    kind: "tip",
    label: "Tip",
    Icon: Lightbulb,
    className: "border-markdown-alert-tip bg-markdown-alert-tip/5 text-markdown-alert-tip",
  },
  {
    kind: "important",
    label: "Important",
    Icon: MessageSquareWarning,
    className:
      "border-markdown-alert-important bg-markdown-alert-important/5 text-markdown-alert-important",
  },
  {
    kind: "warning",
    label: "Warning",
    Icon: TriangleAlert,
    className:
      "border-markdown-alert-warning bg-markdown-alert-warning/5 text-markdown-alert-warning",
  },
  {
    kind: "caution",
    label: "Caution",
    Icon: OctagonAlert,
    className:
      "border-markdown-alert-caution bg-markdown-alert-caution/5 text-markdown-alert-caution",
  },
];
