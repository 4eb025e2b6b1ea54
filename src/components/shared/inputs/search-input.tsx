import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgSearch } from "#/icons/search.tsx";
import { cn } from "#/utils/cn.ts";

/** The search field of the automation pages. */
export function SearchInput({
  value,
  onChange,
  className,
}: {
  value: string;
  onChange: (value: string) => void;
  className?: string;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const placeholder = t(I18nKey.AUTOMATIONS$SEARCH_PLACEHOLDER);
  return (
    <div
      className={cn(
        "border-border bg-base-secondary focus-within:border-contrast/40 focus-within:ring-contrast/20 flex h-9 min-w-0 flex-1 items-center rounded-lg border transition-colors focus-within:ring-1 motion-reduce:transition-none",
        className,
      )}
    >
      <SvgSearch className="text-tertiary-alt ms-3 size-4 shrink-0" aria-hidden />
      <input
        type="text"
        value={value}
        onChange={(event) => onChange(event.target.value)}
        placeholder={placeholder}
        aria-label={placeholder}
        className="text-contrast placeholder:text-tertiary-alt min-w-0 flex-1 border-0 bg-transparent px-3 text-sm outline-none"
      />
    </div>
  );
}
