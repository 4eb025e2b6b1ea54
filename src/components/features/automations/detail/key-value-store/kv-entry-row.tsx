/*
 * Shows one entry of the store with its key, the time of its last change and its value, either as
 * scrollable text or as a field. It keeps no state: the draft comes from the parent, and each
 * keystroke goes back through onChange. A note below explains an invalid draft or an entry that
 * cannot be edited.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { KvEntry } from "#/types/automation.ts";
import { hasLongNumber } from "#/utils/automations/key-values.ts";
import { formControlMultilineFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { formatDate, isInvalidTimestamp } from "#/utils/data/format-relative-time.ts";

/**
 * The field grows with its lines between these bounds: 1 line gives 3 rows, 7 give 7 and 40 give
 * 12, after which it scrolls.
 */
const MIN_ROWS = 3;
const MAX_ROWS = 12;

type KvEntryRowProps = {
  entry: KvEntry;
  /**
   * Whether this user may edit at all; the entry's own isEditable can still forbid it.
   */
  editable: boolean;
  /** What the user has typed, if anything. */
  draft: string | undefined;
  invalid: boolean;
  disabled: boolean;
  onChange: (text: string) => void;
};

/** A key of the store, and its value as JSON. */
export function KvEntryRow({
  entry,
  editable,
  draft,
  invalid,
  disabled,
  onChange,
}: KvEntryRowProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { key, updated_at: updatedAt } = entry;
  // With ?? an emptied field stays empty; || would bring the stored text back as soon as the user
  // deletes the last character.
  const text = draft ?? entry.text;
  const noteId = useId();
  const isReadOnly = !editable || !entry.isEditable;
  // A locked entry is explained only to someone who could edit otherwise; a mere reader has no
  // need to know why there is no field.
  const hasNote = invalid || (editable && isReadOnly);
  // The key sits in a bdi, so its writing direction does not disturb the date beside it, and the
  // value is set left to right in every language because it is JSON. The note's id is referenced
  // only while the note is rendered, so aria-describedby does not point to nothing.
  return (
    <li className="flex flex-col gap-1.5 text-sm">
      <div className="flex flex-wrap items-baseline justify-between gap-x-4">
        <bdi className="text-contrast font-mono wrap-anywhere">{key}</bdi>
        {updatedAt && !isInvalidTimestamp(updatedAt) && (
          <span className="text-muted text-xs">
            {t(I18nKey.AUTOMATIONS$DETAIL$KV_UPDATED, {
              date: formatDate(updatedAt, i18n.language),
            })}
          </span>
        )}
      </div>
      {isReadOnly ? (
        <pre
          dir="ltr"
          // It scrolls, so the keyboard must get there.
          tabIndex={0}
          role="group"
          aria-label={key}
          aria-describedby={hasNote ? noteId : undefined}
          className="bg-surface-deep max-h-64 overflow-auto rounded-md p-3 text-xs wrap-anywhere whitespace-pre-wrap"
        >
          {entry.text}
        </pre>
      ) : (
        <textarea
          dir="ltr"
          aria-label={key}
          aria-invalid={invalid}
          aria-describedby={hasNote ? noteId : undefined}
          value={text}
          onChange={({ target }) => onChange(target.value)}
          spellCheck={false}
          disabled={disabled}
          rows={Math.min(Math.max(text.split("\n").length, MIN_ROWS), MAX_ROWS)}
          className={cn(
            formControlMultilineFieldClassName,
            "resize-y font-mono",
            invalid && "border-danger",
          )}
        />
      )}
      {hasNote && (
        <p id={noteId} className={cn("text-xs", invalid ? "text-danger" : "text-muted")}>
          {t(
            hasLongNumber(text)
              ? I18nKey.AUTOMATIONS$DETAIL$KV_LONG_NUMBER
              : I18nKey.AUTOMATIONS$DETAIL$KV_INVALID_JSON,
          )}
        </p>
      )}
    </li>
  );
}
