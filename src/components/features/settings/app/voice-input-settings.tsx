/*
 * Edits the address, API key and model used for transcription, which are kept in the browser. The
 * stored values are read once to fill the fields; from then on each field keeps its own text and
 * passes every change to writeTranscriptionEndpoint. Nothing flows back into this component, so
 * there is no save button and no pending state.
 */
import { useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { SettingsInput } from "#/components/shared/inputs/settings-input.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import {
  DEFAULT_TRANSCRIPTION_MODEL,
  readTranscriptionEndpoint,
  writeTranscriptionEndpoint,
} from "#/utils/browser/transcription-endpoint.ts";
import { SettingsSection } from "./settings-section.tsx";

/** Kept by the browser with every key press, apart from what the form around it saves. */
export function VoiceInputSettings() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ties the autosave notice to all three inputs through aria-describedby, so that a screen reader
  // can announce it with each field.
  const noticeId = useId();
  // The function itself is handed to useState, so storage is read on mount only and not on every
  // render. No setter is taken, as the inputs start from defaultValue and are uncontrolled.
  const [endpoint] = useState(readTranscriptionEndpoint);
  // Each field passes only its own property. Typing "ab" as the model writes { model: "a" } and
  // then { model: "ab" }, so unfinished values are stored too.
  return (
    <SettingsSection
      title={t(I18nKey.SETTINGS$VOICE_INPUT)}
      description={t(I18nKey.SETTINGS$VOICE_INPUT_DESCRIPTION)}
    >
      <p id={noticeId} className="text-muted text-xs">
        {t(I18nKey.SETTINGS$VOICE_INPUT_AUTOSAVE_NOTICE)}
      </p>
      <SettingsInput
        testId="transcription-base-url-input"
        label={t(I18nKey.SETTINGS$BASE_URL)}
        placeholder="https://api.openai.com/v1"
        defaultValue={endpoint.baseUrl}
        onChange={(baseUrl) => writeTranscriptionEndpoint({ baseUrl })}
        showOptionalTag
        ariaDescribedBy={noticeId}
      />
      <SettingsInput
        testId="transcription-api-key-input"
        type="password"
        label={t(I18nKey.SETTINGS_FORM$API_KEY)}
        defaultValue={endpoint.apiKey}
        onChange={(apiKey) => writeTranscriptionEndpoint({ apiKey })}
        showOptionalTag
        ariaDescribedBy={noticeId}
      />
      <SettingsInput
        testId="transcription-model-input"
        label={t(I18nKey.SETTINGS$AGENT_MODEL)}
        placeholder={DEFAULT_TRANSCRIPTION_MODEL}
        defaultValue={endpoint.model}
        onChange={(model) => writeTranscriptionEndpoint({ model })}
        showOptionalTag
        ariaDescribedBy={noticeId}
      />
    </SettingsSection>
  );
}
