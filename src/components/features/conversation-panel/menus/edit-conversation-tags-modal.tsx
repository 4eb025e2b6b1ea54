/*
 * Lets the user edit a conversation's tags in a dialog, as rows of key and value. Adding and
 * removing change only the local rows; the caller hears of it once, on saving, when the rows are
 * merged with the tags the dialog began with. Both adding and saving send what stands in the
 * fields through the same check, and a fault stops either and shows below the fields. Cancelling
 * drops all of it.
 */
import { type FormEvent, useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { BaseModalDescription } from "#/components/shared/modals/confirmation-modals/base-modal.tsx";
import { SettingsDialog } from "#/components/shared/modals/settings-dialog.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgXMark } from "#/icons/x-mark.tsx";
import { formControlSettingsFieldClassName } from "#/utils/classes/form-control-classes.ts";
import {
  type ConversationTags,
  getEditableConversationTagEntries,
} from "#/utils/conversations/conversation-tags.ts";
import { findTagError, type TagEntry } from "./find-tag-error.ts";
import { mergeEditedTags } from "./merge-edited-tags.ts";

/**
 * A tag without a value shows its key alone: ["env", "prod"] reads "env=prod", ["urgent", ""] just
 * "urgent".
 */
function TagRow({ tag: [key, value], onRemove }: { tag: TagEntry; onRemove: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <li className="border-border-subtle flex items-center gap-2 rounded-md border px-3 py-1.5 text-sm">
      <span className="min-w-0 flex-1 wrap-anywhere">{value ? `${key}=${value}` : key}</span>
      <button
        type="button"
        aria-label={t(I18nKey.CONVERSATION$REMOVE_TAG)}
        onClick={onRemove}
        className="text-muted hover:text-contrast shrink-0 cursor-pointer rounded-md p-1"
      >
        <SvgXMark className="size-3.5" aria-hidden />
      </button>
    </li>
  );
}

type EditConversationTagsModalProps = {
  tags?: ConversationTags | null;
  /**
   * Gets the merged result, not only the rows that were changed.
   */
  onConfirm: (tags: ConversationTags) => void;
  onCancel: () => void;
};

export function EditConversationTagsModal({
  tags,
  onConfirm,
  onCancel,
}: EditConversationTagsModalProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const keyRef = useRef<HTMLInputElement>(null);
  const errorId = useId();
  // The list is read again while the dialog is open; the edit begins from what the user saw.
  const [before] = useState(tags);
  // Only the editable entries become rows. That is why saving passes `before` along with them and
  // doesn't send the rows alone.
  const [rows, setRows] = useState<readonly TagEntry[]>(() =>
    getEditableConversationTagEntries(before),
  );
  const [key, setKey] = useState("");
  const [value, setValue] = useState("");
  // Holds the key of the message, which is translated when it is drawn.
  const [error, setError] = useState<I18nKey | null>(null);
  // Worked out anew on each render from the raw texts, so the fields keep the spaces being typed
  // while checks and rows get " env " as "env".
  const entry: TagEntry = [key.trim(), value.trim()];

  /** The rows with the entry, or null when that has a fault, which then shows. */
  function withEntry(): readonly TagEntry[] | null {
    const found = findTagError(entry, rows);
    // Also clears the message of an earlier try when there is no fault now.
    setError(found);
    return found ? null : [...rows, entry];
  }

  function add(event: FormEvent) {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    const added = withEntry();
    // The fields keep their text, so that the fault can be corrected.
    if (!added) return;
    setRows(added);
    setKey("");
    setValue("");
    // Ready for the next key, also when Enter was pressed in the value field.
    keyRef.current?.focus();
  }

  function save() {
    // A tag that was typed but not added is saved too: with "env" and "prod" in the fields, Save
    // does what Add would have done first. Two empty fields are no entry and skip the check, while
    // a value without a key goes through it. On a fault the result is null, and the dialog stays
    // open with its message.
    const edited = entry.some(Boolean) ? withEntry() : rows;
    if (edited) onConfirm(mergeEditedTags(before, edited));
  }

  // Shared by both inputs, so a fault marks the two of them and both point to the one message. The
  // id is given only while that message is there to be found.
  const fieldAttributes = {
    "aria-invalid": error !== null,
    "aria-describedby": error ? errorId : undefined,
    autoComplete: "off",
    className: formControlSettingsFieldClassName,
  };
  return (
    <SettingsDialog
      isOpen
      testId="edit-conversation-tags-modal"
      title={t(I18nKey.CONVERSATION$EDIT_TAGS)}
      onClose={onCancel}
      initialFocusRef={keyRef}
      footer={
        <>
          <BrandButton type="button" variant="secondary" onClick={onCancel}>
            {t(I18nKey.BUTTON$CANCEL)}
          </BrandButton>
          <BrandButton type="button" variant="primary" onClick={save}>
            {t(I18nKey.BUTTON$SAVE)}
          </BrandButton>
        </>
      }
    >
      <BaseModalDescription description={t(I18nKey.CONVERSATION$EDIT_TAGS_DESCRIPTION)} />
      {rows.length > 0 && (
        <ul className="custom-scrollbar flex max-h-60 flex-col gap-2 overflow-y-auto">
          {rows.map((tag) => (
            <TagRow
              key={tag[0]}
              tag={tag}
              onRemove={() => {
                // Compared by identity, which works because the drawn tag is the very tuple held
                // in the rows.
                setRows(rows.filter((row) => row !== tag));
                // The pressed button disappears with its row, and the focus would be lost with it.
                keyRef.current?.focus();
              }}
            />
          ))}
        </ul>
      )}
      <div className="flex flex-col gap-2">
        <form onSubmit={add} className="flex flex-wrap gap-2 sm:flex-nowrap">
          <input
            {...fieldAttributes}
            ref={keyRef}
            value={key}
            onChange={(event) => setKey(event.target.value)}
            placeholder={t(I18nKey.CONVERSATION$TAG_KEY_PLACEHOLDER)}
            aria-label={t(I18nKey.CONVERSATION$TAG_KEY_PLACEHOLDER)}
          />
          <input
            {...fieldAttributes}
            value={value}
            onChange={(event) => setValue(event.target.value)}
            placeholder={t(I18nKey.CONVERSATION$TAG_VALUE_PLACEHOLDER)}
            aria-label={t(I18nKey.CONVERSATION$TAG_VALUE_PLACEHOLDER)}
          />
          <BrandButton type="submit" variant="secondary" className="shrink-0 whitespace-nowrap">
            {t(I18nKey.BUTTON$ADD)}
          </BrandButton>
        </form>
        {error && (
          <p id={errorId} role="alert" className="text-danger text-xs">
            {t(error)}
          </p>
        )}
      </div>
    </SettingsDialog>
  );
}
