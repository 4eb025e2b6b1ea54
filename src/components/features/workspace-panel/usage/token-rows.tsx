/*
 * Turns a token usage record into rows for input, cache reads, cache writes, output and total,
 * each a translated label with a formatted count.
 */
import type { TokenUsage } from "@velquin/agent-server-client";
import { useTranslation } from "react-i18next";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatNumber } from "#/i18n/format-number.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { UsageRow } from "./usage-row.tsx";

export function TokenRows({ usage }: { usage: TokenUsage }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { prompt_tokens: input, completion_tokens: output } = usage;
  // The cache counts are indented below the input and stay out of the total: input 1000, cache hit
  // 600 and output 200 make 1200. Each translation key doubles as the React key, so it must not
  // repeat.
  const rows = [
    { key: I18nKey.CONVERSATION$INPUT, count: input },
    { key: I18nKey.CONVERSATION$CACHE_HIT, count: usage.cache_read_tokens, className: "ps-4" },
    { key: I18nKey.CONVERSATION$CACHE_WRITE, count: usage.cache_write_tokens, className: "ps-4" },
    { key: I18nKey.CONVERSATION$OUTPUT, count: output },
    { key: I18nKey.CONVERSATION$TOTAL, count: input + output, className: "font-semibold" },
  ];
  return (
    <dl className="divide-border-subtle divide-y">
      {rows.map(({ key, count, className }) => (
        <UsageRow key={key} label={t(key)} value={formatNumber(count)} className={className} />
      ))}
    </dl>
  );
}
