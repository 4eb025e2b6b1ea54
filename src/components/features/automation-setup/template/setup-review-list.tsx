/*
 * Turns the answers of a setup form into a read-only description list, with one row for each shown
 * field in the form's order. When the chosen action kind has a declared action, a row with its
 * label comes first.
 */
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { toFormValueList } from "#/manifests/setup-form.ts";
import type { SetupForm } from "./use-setup-form.ts";

/** All answers, before something is made of them. */
export function SetupReviewList({ form }: { form: SetupForm }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { request, shownFields, actionKind } = form;
  // Without a chosen kind or declared actions this is null or undefined, and no action row is
  // added.
  const action = actionKind && request.entry.setup.actions?.[actionKind];
  const rows = shownFields.map(([name, { label }]) => ({
    name,
    label,
    text: toFormValueList(request.values[name]).join(", "),
  }));
  if (action) {
    // The empty name is the React key of this row and keeps it apart from the rows keyed by a
    // field name.
    rows.unshift({ name: "", label: t(I18nKey.SETUP$ACTION_LABEL), text: action.label });
  }
  return (
    <dl className="flex flex-col gap-4">
      {rows.map(({ name, label, text }) => (
        <div key={name} className="flex flex-col gap-1">
          <dt className="text-muted">
            <bdi>{label}</bdi>
          </dt>
          <dd className="wrap-anywhere whitespace-pre-wrap">
            <bdi>{text || t(I18nKey.SETUP$EMPTY_VALUE)}</bdi>
          </dd>
        </div>
      ))}
    </dl>
  );
}
