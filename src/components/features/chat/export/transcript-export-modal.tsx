/*
 * The dialog that exports the conversation as a Markdown or HTML file. On save it asks for the
 * number of events, loads the whole history, has the chosen writer turn it into text and hands the
 * result to the browser as a download. The work outlives a closed dialog, so a ref tells the
 * running save whether anyone still waits for it. An incomplete history arrives as an error, and
 * then no file is saved.
 */
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { EventService } from "#/api/event-service.ts";
import { DetailsDialog } from "#/components/blocks/conversation-details/details-dialog.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { LoadingSpinner } from "#/components/shared/loading-spinner.tsx";
import { useConversationRecord } from "#/hooks/conversations/use-conversation-record.ts";
import { useConversationTitleResolver } from "#/hooks/conversations/use-conversation-title-resolver.ts";
import { useTracking } from "#/hooks/use-tracking.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { useEventStore } from "#/stores/event-store.ts";
import type { AppConversation } from "#/types/app-conversation.ts";
import { downloadBlob } from "#/utils/browser/download-blob.ts";
import { displayErrorToast } from "#/utils/toasts.tsx";
import { loadHistory } from "./load-history.ts";
import { writeTranscriptHtml } from "./write-transcript-html.ts";
import { writeTranscriptMarkdown } from "./write-transcript-markdown.ts";

/**
 * The radio buttons and the Format type are both derived from this object, so a new format needs
 * only an entry here. Each `write` takes the events and the same options.
 */
const FORMATS = {
  markdown: {
    label: I18nKey.TRANSCRIPT_EXPORT$MARKDOWN,
    write: writeTranscriptMarkdown,
    type: "text/markdown;charset=utf-8",
    extension: "md",
  },
  html: {
    label: I18nKey.TRANSCRIPT_EXPORT$HTML,
    write: writeTranscriptHtml,
    type: "text/html;charset=utf-8",
    extension: "html",
  },
};
type Format = keyof typeof FORMATS;

/**
 * The count is fetched before the pages. If that request fails, null lets loadHistory try to prove
 * completeness from the paging alone.
 */
async function readWholeHistory({ id, conversation_url, session_api_key }: AppConversation) {
  const { loadedConversationId, events } = useEventStore.getState();
  // Without a count only some servers can prove that nothing is missing.
  const count = await EventService.getEventCount(id, conversation_url, session_api_key).catch(
    () => null,
  );
  // The store may hold another conversation's events, which must not be mixed into this one's
  // transcript.
  return loadHistory(
    loadedConversationId === id ? events : [],
    (search) => EventService.searchEvents(id, conversation_url, session_api_key, search),
    count,
  );
}

/** Saves the open conversation as a document. */
export function TranscriptExportModal({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const tracking = useTracking();
  const { data: record } = useConversationRecord();
  const resolveTitle = useConversationTitleResolver();
  const [format, setFormat] = useState<Format>("markdown");
  const [includeToolDetails, setIncludeToolDetails] = useState(true);
  const [includeTimestamps, setIncludeTimestamps] = useState(true);
  const [isBusy, setIsBusy] = useState(false);
  // A ref, because `save` goes on after an await and would see only the state of the render in
  // which it began.
  const isOpenRef = useRef(true);
  useEffect(() => {
    // Set again on each mount: in development, React's strict mode runs the cleanup once and then
    // the effect again, which would otherwise leave the ref false in an open dialog.
    isOpenRef.current = true;
    return () => {
      isOpenRef.current = false;
    };
  }, []);

  async function save(conversation: AppConversation) {
    const { write, type, extension } = FORMATS[format];
    // The choices are fixed here, at the click, and the disabled fieldsets keep the form in step
    // with them while the export runs.
    const options = {
      includeToolDetails,
      includeTimestamps,
      title: resolveTitle(conversation.id, conversation.title).title,
      model: conversation.llm_model ?? "",
    };
    setIsBusy(true);
    try {
      const history = await readWholeHistory(conversation);
      // Whoever has closed the dialog doesn't want the file any more.
      if (!isOpenRef.current) return;
      // Writing happens inside the try, so an error in a writer is reported just like a failed
      // request.
      const file = new Blob([write(history, options)], { type });
      downloadBlob(file, `conversation-${conversation.id}.${extension}`);
      tracking.trackConversationExported(format);
      // Closes only after the download has been started; after an error the dialog stays open with
      // its choices for another attempt.
      onClose();
    } catch (error) {
      console.error("The conversation could not be exported:", error);
      // The error is logged in either case, but a user who has closed the dialog isn't bothered
      // with a toast.
      if (isOpenRef.current) displayErrorToast(t(I18nKey.ERROR$GENERIC));
    } finally {
      // Also reached through the early return above.
      setIsBusy(false);
    }
  }

  const choices = [
    {
      label: I18nKey.TRANSCRIPT_EXPORT$INCLUDE_TOOL_DETAILS,
      isChosen: includeToolDetails,
      choose: setIncludeToolDetails,
    },
    {
      label: I18nKey.TRANSCRIPT_EXPORT$INCLUDE_TIMESTAMPS,
      isChosen: includeTimestamps,
      choose: setIncludeTimestamps,
    },
  ];
  // Cancel stays enabled during an export. Closing doesn't stop the requests; their result is
  // simply dropped. Export waits until the conversation's record has been loaded, since the id,
  // address and title come from it.
  return (
    <DetailsDialog
      testId="transcript-export-modal"
      title={t(I18nKey.TRANSCRIPT_EXPORT$TITLE)}
      description={t(I18nKey.TRANSCRIPT_EXPORT$DESCRIPTION)}
      onClose={onClose}
    >
      <fieldset disabled={isBusy} className="flex flex-col gap-2 text-sm">
        <legend className="mb-2 font-medium">{t(I18nKey.TRANSCRIPT_EXPORT$FORMAT)}</legend>
        {(Object.keys(FORMATS) as Format[]).map((one) => (
          <label key={one} className="flex cursor-pointer items-center gap-2">
            <input
              type="radio"
              name="transcript-export-format"
              checked={format === one}
              onChange={() => setFormat(one)}
            />
            {t(FORMATS[one].label)}
          </label>
        ))}
      </fieldset>
      <fieldset disabled={isBusy} className="flex flex-col gap-2 text-sm">
        {choices.map(({ label, isChosen, choose }) => (
          <label key={label} className="flex cursor-pointer items-center gap-2">
            <input
              type="checkbox"
              checked={isChosen}
              onChange={({ target }) => choose(target.checked)}
            />
            {t(label)}
          </label>
        ))}
      </fieldset>
      <div className="flex flex-wrap justify-end gap-2">
        <BrandButton type="button" variant="secondary" onClick={onClose}>
          {t(I18nKey.BUTTON$CANCEL)}
        </BrandButton>
        <BrandButton
          testId="transcript-export-button"
          type="button"
          variant="primary"
          isDisabled={isBusy || !record}
          aria-busy={isBusy}
          startContent={isBusy && <LoadingSpinner size="small" />}
          onClick={() => record && void save(record)}
        >
          {t(I18nKey.BUTTON$EXPORT_CONVERSATION)}
        </BrandButton>
      </div>
    </DetailsDialog>
  );
}
