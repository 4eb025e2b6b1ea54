import { useTranslation } from "react-i18next";
import { RichText } from "#/components/shared/rich-text.tsx";
import type { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";

/** With more of it, the buttons would leave the screen. */
const shortenTitle = (title: string) => title.replace(/^(.{200}).+$/su, "$1…");

/** The question, with the conversation's name where there is one. */
export function NamedWarning({
  conversationTitle,
  namedKey,
  unnamedKey,
}: {
  conversationTitle: string | undefined;
  namedKey: I18nKey;
  unnamedKey: I18nKey;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (!conversationTitle) return t(unnamedKey);
  return (
    <p>
      <RichText
        i18nKey={namedKey}
        values={{ title: shortenTitle(conversationTitle) }}
        // A title may hold marks that turn the direction of what follows.
        components={{ title: <strong dir="auto" className="text-contrast font-medium" /> }}
      />
    </p>
  );
}
