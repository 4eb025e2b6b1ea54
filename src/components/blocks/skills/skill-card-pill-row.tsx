import type { TFunction } from "i18next";
import { type ReactNode, useRef } from "react";
import { useTranslation } from "react-i18next";
import { HiddenItemsButton } from "#/components/shared/fitting-line/hidden-items-button.tsx";
import { useFittingItemCount } from "#/components/shared/fitting-line/use-fitting-item-count.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { extensionModuleCardPillClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";

export type CardPill = {
  /** No other pill of the card has it, and it changes with the text. */
  id: string;
  content: ReactNode;
};

type SkillCardPillRowProps = { pills: readonly CardPill[]; testId: string };

function PillLine({ pills, testId, t }: SkillCardPillRowProps & { t: TFunction }) {
  const rowRef = useRef<HTMLUListElement>(null);
  const fittingCount = useFittingItemCount(rowRef, {
    itemCount: pills.length,
    gap: 6,
    buttonWidth: 40,
  });
  const visibleCount = Math.max(1, fittingCount);
  const hidden = pills.slice(visibleCount);
  return (
    <ul ref={rowRef} data-testid={testId} className="flex min-w-0 gap-1.5">
      {pills.slice(0, visibleCount).map(({ id, content }) => (
        // The first one is cut where it alone is too long.
        <li
          key={id}
          data-fitting-item
          className={cn("flex max-w-full", visibleCount > 1 ? "shrink-0" : "min-w-0")}
        >
          {content}
        </li>
      ))}
      {hidden.length > 0 && (
        <li className="flex shrink-0">
          <HiddenItemsButton
            testId={`${testId}-overflow`}
            count={hidden.length}
            label={t(I18nKey.SETTINGS$SKILLS_PILLS_OVERFLOW_ARIA, { count: hidden.length })}
            className={extensionModuleCardPillClassName}
          >
            <ul className="flex flex-col items-start gap-1.5">
              {hidden.map(({ id, content }) => (
                <li key={id} data-testid={`${testId}-overflow-item`} className="flex max-w-full">
                  {content}
                </li>
              ))}
            </ul>
          </HiddenItemsButton>
        </li>
      )}
    </ul>
  );
}

/** One line of pills on a card, as many as fit, and a button that opens the others. */
export function SkillCardPillRow({ pills, testId }: SkillCardPillRowProps) {
  const { t, i18n } = useTranslation(VELQUIN_I18N_NAMESPACE);
  if (pills.length === 0) return null;
  // Other texts have other widths, and a line of their own.
  const signature = JSON.stringify([i18n.language, pills.map(({ id }) => id)]);
  return <PillLine key={signature} pills={pills} testId={testId} t={t} />;
}
