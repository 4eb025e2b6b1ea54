/*
 * Writes the help under a settings field: its description, a link, both or neither. The field's
 * key is looked up in a fixed table of links, and an entry there can also suppress the
 * description. Texts are kept as translation keys and resolved on each render, so they follow the
 * language.
 */
import type { SettingsField } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { HelpLink } from "#/components/shared/help-link.tsx";
import { API_KEY_GUIDE_URL, CLOUD_API_KEYS_URL } from "#/constants/product-url.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { resolveSchemaFieldDescription } from "#/utils/settings-schema/field-texts.ts";

type FieldHelpLink = {
  text: I18nKey;
  linkText: I18nKey;
  suffix?: I18nKey;
  href: string;
  /** The link says what the description would. */
  hidesDescription?: true;
};

/** By field key. */
const FIELD_HELP_LINKS = new Map<string, FieldHelpLink>([
  [
    "llm.api_key",
    {
      text: I18nKey.SCHEMA$LLM$API_KEY$HELP_TEXT,
      linkText: I18nKey.SCHEMA$LLM$API_KEY$HELP_LINK_TEXT,
      href: API_KEY_GUIDE_URL,
    },
  ],
  [
    "verification.critic_api_key",
    {
      text: I18nKey.SCHEMA$VERIFICATION$CRITIC_API_KEY$HELP_TEXT,
      linkText: I18nKey.SETTINGS$VELQUIN_API_KEY_HELP_LINK,
      suffix: I18nKey.SCHEMA$VERIFICATION$CRITIC_API_KEY$HELP_SUFFIX,
      href: CLOUD_API_KEYS_URL,
      hidesDescription: true,
    },
  ],
]);

export function FieldHelp({ field: { key, description } }: { field: SettingsField }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const link = FIELD_HELP_LINKS.get(key);
  // A field that isn't in the table has no link and so keeps its description. For
  // "verification.critic_api_key" the text is null, and just the link with its suffix is drawn.
  const text = link?.hidesDescription ? null : resolveSchemaFieldDescription(t, key, description);
  return (
    <>
      {text && <p className="text-muted text-xs">{text}</p>}
      {link && (
        <HelpLink
          testId={`help-link-${key}`}
          text={t(link.text)}
          linkText={t(link.linkText)}
          href={link.href}
          suffix={link.suffix && ` ${t(link.suffix)}`}
          size="settings"
          linkColor="white"
        />
      )}
    </>
  );
}
