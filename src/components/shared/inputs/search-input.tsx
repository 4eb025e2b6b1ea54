/*
 * Renders a text field with a search icon and, on request, a button that empties it. The parent
 * holds the text: typing and clearing both go out through onChange, and the field shows the result
 * once it returns as value. What is done with the text is up to the parent.
 */
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgSearch } from "#/icons/search.tsx";
import { SvgXMark } from "#/icons/x-mark.tsx";
import { cn } from "#/utils/cn.ts";

/** Searches a page. By default one of the automation pages. */
export function SearchInput({
  value,
  onChange,
  placeholderKey = I18nKey.AUTOMATIONS$SEARCH_PLACEHOLDER,
  clearLabelKey,
  testId,
  className,
}: {
  value: string;
  onChange: (value: string) => void;
  /**
   * Its translation is both the placeholder and the accessible name, because the field has no
   * visible label.
   */
  placeholderKey?: I18nKey;
  /** Names a button that empties the field; without it there is none. */
  clearLabelKey?: I18nKey;
  /**
   * Marks the outer box. The field and the clear button add "-input" and "-clear" to it, and have
   * no test id without it.
   */
  testId?: string;
  className?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Needed only to give the field the focus after clearing.
  const inputRef = useRef<HTMLInputElement>(null);
  const placeholder = t(placeholderKey);
  return (
    <div
      data-testid={testId}
      className={cn(
        "border-border bg-base-secondary focus-within:border-contrast/40 focus-within:ring-contrast/20 flex h-9 min-w-0 flex-1 items-center rounded-lg border transition-colors focus-within:ring-1 motion-reduce:transition-none",
        className,
      )}
    >
      <SvgSearch className="text-tertiary-alt ms-3 size-4 shrink-0" aria-hidden />
      <input
        ref={inputRef}
        type="text"
        data-testid={testId && `${testId}-input`}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        placeholder={placeholder}
        aria-label={placeholder}
        className="text-contrast placeholder:text-tertiary-alt min-w-0 flex-1 border-0 bg-transparent px-3 text-sm outline-none"
      />
      {clearLabelKey && value !== "" && (
        <button
          type="button"
          data-testid={testId && `${testId}-clear`}
          aria-label={t(clearLabelKey)}
          onClick={() => {
            onChange("");
            // The clear button goes away once the value is empty, and the focus would go with it.
            // Moving it to the field lets the user type on at once.
            inputRef.current?.focus();
          }}
          className="text-tertiary-alt hover:text-contrast me-1 flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md"
        >
          <SvgXMark className="size-4" aria-hidden />
        </button>
      )}
    </div>
  );
}
