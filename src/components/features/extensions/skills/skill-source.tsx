import { useTranslation } from "react-i18next";
import { TruncatedText } from "#/components/shared/truncated-text.tsx";
import { useCopyToClipboard } from "#/hooks/page/use-copy-to-clipboard.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgCheckmark } from "#/icons/checkmark.tsx";
import { SvgCopy } from "#/icons/copy.tsx";

/** A path or an address, and no word such as "public". */
const isPathLike = (source: string) => /[/\\]|^~/.test(source);

type SkillSourceProps = {
  name: string;
  source: string;
  /** Begins the test ids. */
  testId: string;
};

/** Where a skill comes from. */
export function SkillSource({ name, source, testId }: SkillSourceProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { isCopied, copy } = useCopyToClipboard(source);
  const Icon = isCopied ? SvgCheckmark : SvgCopy;
  return (
    <p className="text-muted flex min-w-0 items-center gap-1 text-xs">
      <span data-testid={`${testId}-source-${name}`} dir="ltr" className="flex min-w-0">
        <TruncatedText>{source}</TruncatedText>
      </span>
      {isPathLike(source) && (
        <button
          type="button"
          data-testid={`${testId}-copy-source-${name}`}
          aria-label={t(isCopied ? I18nKey.BUTTON$COPIED : I18nKey.SETTINGS$SKILLS_COPY_PATH)}
          // Not "disabled": that would take the focus from someone who works by keyboard.
          aria-disabled={isCopied}
          onClick={(event) => {
            // The card around it opens on a click.
            event.stopPropagation();
            if (!isCopied) void copy();
          }}
          className="hover:text-contrast focus-visible:outline-focus shrink-0 cursor-pointer rounded-sm p-1 focus-visible:outline-2"
        >
          <Icon className="size-3" aria-hidden />
        </button>
      )}
    </p>
  );
}
