/*
 * Shows a search with its pattern, path and filter, followed by what it found. The rows come from
 * the result where it has them and otherwise from the call, so they are there before the search
 * ends. After that, an error, a note that nothing was found, or the list appears.
 */
import { useTranslation } from "react-i18next";
import { joinTextParts, readText } from "#/utils/conversations/tool-record.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { MetadataRows } from "./metadata-rows.tsx";
import type { ToolBodyProps } from "./tool-body-props.ts";

export function SearchToolBody({ action, observation }: ToolBodyProps) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const call = action?.action;
  const result = observation?.observation;
  // Results come under either name; `files` is read only when `matches` is null or missing.
  // Anything that is not an array counts as no results.
  const found = result?.matches ?? result?.files;
  const results = Array.isArray(found) ? found.map(String) : [];
  // Unlike the pattern and path, the filter is not taken from the call once there is a result.
  const include = result ? result.include_pattern : call?.include;
  const rows = [
    {
      label: t(I18nKey.COMMON$PATTERN),
      value: readText(result?.pattern) || readText(call?.pattern),
    },
    { label: t(I18nKey.COMMON$PATH), value: readText(result?.search_path) || readText(call?.path) },
    { label: t(I18nKey.COMMON$INCLUDE), value: readText(include) },
  ];
  // The three conditions exclude each other, so a failed search does not also claim to have no
  // results.
  return (
    <div className="flex flex-col gap-2 text-xs">
      <MetadataRows rows={rows} />
      {Boolean(result?.is_error) && (
        <p className="text-danger wrap-anywhere whitespace-pre-wrap">
          {joinTextParts(result?.content)}
        </p>
      )}
      {result && !result.is_error && results.length === 0 && (
        <p className="text-muted">{t(I18nKey.COMMON$NO_RESULTS)}</p>
      )}
      {result && !result.is_error && results.length > 0 && (
        <>
          <p className="text-muted">{t(I18nKey.COMMON$RESULTS, { count: results.length })}</p>
          <pre
            tabIndex={0}
            className="max-h-96 overflow-auto leading-5 wrap-anywhere whitespace-pre-wrap"
          >
            {results.join("\n")}
          </pre>
          {Boolean(result.truncated) && <p className="text-muted">{t(I18nKey.COMMON$TRUNCATED)}</p>}
        </>
      )}
    </div>
  );
}
