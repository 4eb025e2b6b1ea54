import { cloneElement, Fragment, type ReactElement, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { parseRichText, type RichTextPart, type TextValues } from "#/i18n/parse-rich-text.ts";

type RichTextProps = {
  i18nKey: string;
  /** A `count` among them also chooses the plural form. */
  values?: TextValues & { count?: number };
  context?: string;
  /** The element inside which each tagged span of the text is shown. */
  components: Record<string, ReactElement>;
};

/** A translated text with tagged spans. Values are always shown as the text that they are. */
export function RichText({ i18nKey, values = {}, context, components }: RichTextProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const text = t(i18nKey, { count: values.count, context, skipInterpolation: true });
  return renderParts(parseRichText(text, Object.keys(components), values), components);
}

function renderParts(parts: RichTextPart[], components: RichTextProps["components"]): ReactNode {
  const nodes = parts.map((part, index) => {
    if (typeof part === "string") return part;
    const element = components[part.tag] ?? <Fragment />;
    return cloneElement(element, { key: index }, renderParts(part.parts, components));
  });
  return nodes.length === 1 ? nodes[0] : nodes;
}
