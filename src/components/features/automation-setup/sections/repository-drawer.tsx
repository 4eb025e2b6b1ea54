/*
 * Shows the repositories as chips that can be removed, and opens a panel to add more. The form
 * keeps them as one string: it is split into a list on each render, and adding and removing both
 * go through change, which joins the next list and writes it back. The only local state is whether
 * the panel is open.
 */
import { Plus } from "lucide-react";
import { useId, useState } from "react";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { SvgXMark } from "#/icons/x-mark.tsx";
import { splitUniqueList } from "#/utils/automation-setup/event-trigger.ts";
import { formControlMutedIconButtonClassName } from "#/utils/classes/form-control-classes.ts";
import { cn } from "#/utils/cn.ts";
import { AgentMark, getStreamingClassName } from "../form/setup-field.tsx";
import type { SetupContext } from "../form/use-setup-context.ts";
import type { SetupForm } from "../form/use-setup-form.ts";
import { AddRepository } from "../later-parts.ts";

/** The repositories on which the runs work. */
export function RepositoryDrawer({ form, context }: { form: SetupForm; context: SetupContext }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const [isAdding, setIsAdding] = useState(false);
  // Ties the add button to its panel through aria-controls, and stays unique if the drawer is on
  // the page twice.
  const panelId = useId();
  // A run of commas and newlines counts as one separator, so "a,\n\nb" gives a and b. The entries
  // have to be unique, as each address is the key of its chip and also what a removal filters by.
  const addresses = splitUniqueList(form.values.repository, /[\n,]+/);
  // The panel tests this besides isAdding, so an open one goes away when the form becomes
  // read-only.
  const isReadOnly = !context.repositoryEditable;
  const label = t(I18nKey.AUTOMATIONS$DETAIL$REPOSITORIES);
  // The comma is one of the separators above, so the string splits into the same list again; an
  // address must not hold one itself. The first change also turns newlines between entries into
  // commas, and an empty list becomes "".
  const change = (next: string[]) => form.edit({ repository: next.join(", ") });

  return (
    <div
      className={cn(
        "border-border-subtle flex flex-col gap-3 border-t p-3",
        getStreamingClassName(form, "repository"),
      )}
    >
      <div className="flex flex-wrap items-center gap-2 text-sm">
        <span className="text-muted">
          {label}
          <AgentMark form={form} field="repository" />
        </span>
        {isReadOnly ? (
          <span className="text-muted text-xs">
            {t(I18nKey.AUTOMATION_SETUP$REPOSITORIES_READ_ONLY)}
          </span>
        ) : (
          <button
            type="button"
            aria-label={t(I18nKey.BUTTON$ADD_NAMED, { name: label })}
            aria-expanded={isAdding}
            aria-controls={panelId}
            onClick={() => setIsAdding(!isAdding)}
            className={cn(formControlMutedIconButtonClassName, "size-7")}
          >
            <Plus className="size-4" aria-hidden />
          </button>
        )}
        {addresses.map((address) => (
          <span
            key={address}
            title={address}
            className="bg-surface-raised flex max-w-full min-w-0 items-center gap-1 rounded-md px-2 py-1 text-xs"
          >
            <bdi className="truncate">{address}</bdi>
            {!isReadOnly && (
              <button
                type="button"
                aria-label={t(I18nKey.COMMON$REMOVE_NAMED, { name: address })}
                onClick={() => change(addresses.filter((other) => other !== address))}
                className="text-muted hover:text-contrast cursor-pointer"
              >
                <SvgXMark className="size-3" aria-hidden />
              </button>
            )}
          </span>
        ))}
      </div>
      {isAdding && !isReadOnly && (
        <div id={panelId}>
          <AddRepository
            context={context}
            onAdd={(address) => {
              // The Set drops an address that is already there: adding b to [a, b] leaves [a, b]
              // in the same order, and the panel closes all the same.
              change([...new Set([...addresses, address])]);
              setIsAdding(false);
            }}
          />
        </div>
      )}
    </div>
  );
}
