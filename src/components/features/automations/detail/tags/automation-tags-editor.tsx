/*
 * Shows the tags of an automation and, for those who may edit, swaps them for a form. The form
 * works on a copy of the tags: adding and removing change only that copy, and nothing is sent
 * before the save button is pressed. Typed text passes normalizeTagInput and validateTag before it
 * joins the copy. The form closes after a successful save or on cancelling, and as it is unmounted
 * then, unsaved changes are gone.
 */
import { Pencil, Plus, X } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { AutomationTag } from "#/components/blocks/automations/automation-tag.tsx";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { useUpdateAutomationTags } from "#/hooks/automations/automation-changes.ts";
import { useHasBeen } from "#/hooks/page/use-has-been.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";
import { formControlFieldClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { normalizeTagInput, TAG_ERROR_TEXTS, type TagError, validateTag } from "./tag-rules.ts";

/**
 * More than a tag may have, so that a long one is refused with a message. With the tag's own limit
 * here, the browser would silently cut off what is pasted.
 */
const MAX_INPUT_LENGTH = 100;

function TagsForm({ automation, onClose }: { automation: Automation; onClose: () => void }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Read once, when the form opens; later changes to the automation don't replace what is being
  // edited.
  const [tags, setTags] = useState(automation.tags ?? []);
  const [text, setText] = useState("");
  const [error, setError] = useState<TagError | null>(null);
  const { mutate: save, isPending } = useUpdateAutomationTags();
  const placeholder = t(I18nKey.AUTOMATIONS$ADD_TAG_PLACEHOLDER);

  /** The tags with what stands in the field; null while that can't be one. */
  function commit(): string[] | null {
    // " Nightly  Run " is checked and added as "nightly-run".
    const tag = normalizeTagInput(text);
    // An empty field is no fault: the tags come back unchanged, so that saving works after a mere
    // removal.
    if (!tag) return tags;
    const fault = validateTag(tags, tag);
    // Set in either case, as null also clears an earlier message. After a fault the text stays in
    // the field to be corrected.
    setError(fault);
    if (fault) return null;
    // A tag that is there already isn't added again, which also keeps the list keys unique; the
    // field is emptied all the same.
    const changed = tags.includes(tag) ? tags : [...tags, tag];
    setText("");
    setTags(changed);
    // Handed back because the new state can be read only at the next render; the save button needs
    // the list at once.
    return changed;
  }

  return (
    <div data-testid="automation-tags-editor" className="flex flex-col gap-3">
      {tags.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {tags.map((tag) => (
            <li key={tag} className="max-w-full">
              <AutomationTag tag={tag}>
                <button
                  type="button"
                  aria-label={t(I18nKey.AUTOMATIONS$REMOVE_TAG, { tag })}
                  onClick={() => setTags(tags.filter((other) => other !== tag))}
                  className="hover:text-contrast -me-1 cursor-pointer rounded-full p-0.5"
                >
                  <X className="size-3" aria-hidden />
                </button>
              </AutomationTag>
            </li>
          ))}
        </ul>
      )}
      <div className="flex flex-wrap items-center gap-2">
        <input
          autoFocus
          value={text}
          maxLength={MAX_INPUT_LENGTH}
          placeholder={placeholder}
          aria-label={placeholder}
          aria-invalid={error !== null}
          onChange={(event) => {
            setText(event.target.value);
            // The message was about the former text, so it goes with the first change.
            setError(null);
          }}
          onKeyDown={(event) => {
            // The one that ends the writing of a sign by several keys is no Enter.
            if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
            // Keeps the key from submitting a form that may stand around this one. Enter merely
            // adds the tag and saves nothing.
            event.preventDefault();
            commit();
          }}
          className={cn(formControlFieldClassName, "w-72 max-w-full")}
        />
        <BrandButton
          type="button"
          variant="primary"
          isDisabled={isPending}
          onClick={() => {
            // Takes in what is still in the field, so a tag typed without Enter isn't lost. Null
            // stops the save while that text is at fault. An empty array is truthy, so removing
            // the last tag can be saved too.
            const saved = commit();
            if (saved) save({ id: automation.id, tags: saved }, { onSuccess: onClose });
          }}
        >
          {t(I18nKey.BUTTON$SAVE)}
        </BrandButton>
        <BrandButton type="button" variant="secondary" isDisabled={isPending} onClick={onClose}>
          {t(I18nKey.AUTOMATIONS$CANCEL)}
        </BrandButton>
      </div>
      {error && (
        <p role="alert" className="text-status-error text-sm">
          {t(TAG_ERROR_TEXTS[error].key, { max: TAG_ERROR_TEXTS[error].max })}
        </p>
      )}
    </div>
  );
}

/** The words by which the automation is found in lists. */
export function AutomationTagsEditor({
  automation,
  canEdit,
}: {
  automation: Automation;
  canEdit: boolean;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isEditing, setIsEditing] = useState(false);
  // The edit button is gone while the form is open. This lets the new one take the focus once the
  // form has closed, but not when the page first appears.
  const hasEdited = useHasBeen(isEditing);
  const { tags } = automation;
  // Without a tags value nothing is shown, even to those who may edit. An empty list is hidden
  // only from the others, as editors need the button to add the first one. The hooks stand above
  // this line because React needs them to run in the same order at every render.
  if (!tags || (tags.length === 0 && !canEdit)) return null;
  if (isEditing) return <TagsForm automation={automation} onClose={() => setIsEditing(false)} />;
  const label = t(I18nKey.AUTOMATIONS$EDIT_TAGS);
  return (
    <div data-testid="automation-tags" className="flex flex-wrap items-center gap-1.5">
      {tags.map((tag) => (
        <AutomationTag key={tag} tag={tag} />
      ))}
      {canEdit && (
        <button
          type="button"
          // The keyboard goes on where it has left off.
          autoFocus={hasEdited}
          aria-label={tags.length > 0 ? label : undefined}
          title={tags.length > 0 ? label : undefined}
          onClick={() => setIsEditing(true)}
          className="text-muted hover:text-contrast hover:bg-interactive-hover flex cursor-pointer items-center gap-1 rounded-md px-1.5 py-1 text-xs first:-ms-1.5"
        >
          {tags.length > 0 ? (
            <Pencil className="size-3.5" aria-hidden />
          ) : (
            <>
              <Plus className="size-3.5" aria-hidden />
              {t(I18nKey.AUTOMATIONS$ADD_TAG)}
            </>
          )}
        </button>
      )}
    </div>
  );
}
