/*
 * Shows stored things as a list of checkboxes with one button that hands over the ids of those
 * chosen. The ticks are kept here, while what is attached comes in with the items, so the parent
 * decides what counts as added. After a successful add the parent marks the item as attached; it
 * then stays checked, can't be unticked and no longer counts for the button.
 */
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

/**
 * One row of the list. The id is what is ticked and handed to onAdd, so it has to be unique among
 * the items.
 */
export type Attachable = {
  id: string;
  name: string;
  /** Says more than the name to who can't see the heading. */
  label?: string;
  description?: string | undefined;
  icon?: ReactNode;
  /**
   * An attached item is shown as checked and locked, whatever the ticks say.
   */
  isAttached: boolean;
};

/** Things that are stored already, of which the user ticks those that the conversation is to get. */
export function AttachableList({
  title,
  items,
  state,
  onRetry,
  emptyText,
  isDisabled,
  onAdd,
}: {
  title: string;
  items: Attachable[];
  /**
   * Only chooses the message above the list. Items are shown whenever there are some, so a failed
   * read can show the retry button and a list together; the empty text needs the ready state.
   */
  state: "loading" | "failed" | "ready";
  onRetry: () => void;
  emptyText: string;
  isDisabled: boolean;
  /**
   * Gets the ids in the order of the items, not in the order in which they were ticked.
   */
  onAdd: (ids: string[]) => void;
}) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Ids are not removed after an add. If adding several stops halfway, those that are left are
  // still ticked for another try.
  const [ticked, setTicked] = useState<readonly string[]>([]);
  // Worked out anew on each render: with a and b ticked, once a becomes attached only b is left,
  // and the button goes from 2 to 1. An id whose item has gone from the list drops out as well.
  const chosen = items.filter(({ id, isAttached }) => !isAttached && ticked.includes(id));
  return (
    <section className="flex flex-col gap-3">
      <h3 className="text-sm font-semibold">{title}</h3>
      {state === "loading" && <p className="text-muted text-sm">{t(I18nKey.HOME$LOADING)}</p>}
      {state === "failed" && (
        <BrandButton type="button" variant="secondary" onClick={onRetry}>
          {t(I18nKey.MCP$HEALTH_RETRY)}
        </BrandButton>
      )}
      {state === "ready" && items.length === 0 && <p className="text-muted text-sm">{emptyText}</p>}
      {items.length > 0 && (
        <ul className="flex flex-col gap-0.5">
          {items.map(({ id, name, label, description, icon, isAttached }) => (
            <li key={id}>
              <label
                className={cn(
                  "flex items-center gap-2.5 rounded-md p-2 text-sm",
                  isDisabled || isAttached
                    ? "cursor-default"
                    : "hover:bg-interactive-hover cursor-pointer",
                )}
              >
                <input
                  type="checkbox"
                  aria-label={label ?? name}
                  checked={isAttached || ticked.includes(id)}
                  disabled={isDisabled || isAttached}
                  onChange={({ target }) =>
                    setTicked(
                      target.checked ? [...ticked, id] : ticked.filter((other) => other !== id),
                    )
                  }
                />
                {icon}
                <span className="flex min-w-0 flex-1 flex-col">
                  <span className="wrap-anywhere">{name}</span>
                  {description && (
                    <span className="text-muted text-xs wrap-anywhere">{description}</span>
                  )}
                </span>
                {isAttached && <AlreadyAddedBadge />}
              </label>
            </li>
          ))}
        </ul>
      )}
      <BrandButton
        type="button"
        variant="primary"
        testId="attach-chosen"
        isDisabled={isDisabled || chosen.length === 0}
        onClick={() => onAdd(chosen.map(({ id }) => id))}
        className="self-end"
      >
        {`${t(I18nKey.BUTTON$ADD)} (${chosen.length})`}
      </BrandButton>
    </section>
  );
}

function AlreadyAddedBadge() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <span className="bg-surface-raised text-muted shrink-0 rounded-full px-2 py-0.5 text-xs">
      {t(I18nKey.CHAT$CONVERSATION_CONFIGURATION_ALREADY_ADDED)}
    </span>
  );
}
