/*
 * Lists the plugins noted in the stored metadata of the open conversation, with a name and a
 * source for each. No server is asked, so the dialog gets no query and shows no refresh button. A
 * local source is named by a general label instead of the formatted source.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { getStoredConversationMetadata } from "#/api/conversation-metadata-store.ts";
import { useConversationId } from "#/hooks/use-conversation-id.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  formatPluginSource,
  getPluginDisplayName,
  isLocalPluginSource,
  pluginReferenceKey,
} from "#/utils/extensions/plugin-reference.ts";
import { DetailsDialog, DetailsNote } from "./details-dialog.tsx";

/** The plugins that the open conversation has begun with. */
export function PluginsModal({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { conversationId } = useConversationId();
  // Read once, when the dialog mounts. Later changes to the store, or another conversation id,
  // show up only after it has been mounted again. Missing metadata and metadata without plugins
  // both count as an empty list.
  const [plugins] = useState(() => getStoredConversationMetadata(conversationId)?.plugins ?? []);
  return (
    <DetailsDialog
      testId="plugins-modal"
      title={t(I18nKey.PLUGINS_MODAL$TITLE)}
      description={t(I18nKey.PLUGINS_MODAL$DESCRIPTION)}
      onClose={onClose}
    >
      {plugins.length === 0 ? (
        <DetailsNote>{t(I18nKey.PLUGINS_MODAL$EMPTY)}</DetailsNote>
      ) : (
        <ul className="min-h-0 overflow-y-auto text-sm">
          {plugins.map((plugin) => (
            <li
              key={pluginReferenceKey(plugin)}
              className="border-border-subtle border-b px-2 py-2.5 wrap-anywhere last:border-b-0"
            >
              <div className="font-semibold">{getPluginDisplayName(plugin)}</div>
              <div className="text-muted">
                {isLocalPluginSource(plugin)
                  ? t(I18nKey.PLUGINS_MODAL$SOURCE_LOCAL)
                  : formatPluginSource(plugin)}
              </div>
            </li>
          ))}
        </ul>
      )}
    </DetailsDialog>
  );
}
