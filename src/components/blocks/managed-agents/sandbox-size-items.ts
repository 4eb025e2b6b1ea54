import type { TFunction } from "i18next";
import type { DravSandboxSize } from "#/api/drav/drav-records.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { formatDollars } from "#/i18n/format-dollars.ts";

const MB_PER_GB = 1024;

/** No size can have this key: slugs have no underscores. */
export const DEFAULT_SIZE_KEY = "__default__";

function formatSizeLabel(size: DravSandboxSize, t: TFunction): string {
  const { vcpus, price_per_month_usd } = size;
  const memory = Number((size.memory_mb / MB_PER_GB).toFixed(2));
  return typeof price_per_month_usd === "number"
    ? t(I18nKey.DO_AGENTS$SANDBOX_SIZE_OPTION_PRICE, {
        vcpus,
        memory,
        price: formatDollars(price_per_month_usd, 2),
      })
    : t(I18nKey.DO_AGENTS$SANDBOX_SIZE_OPTION, { vcpus, memory });
}

/** The smallest first, and after all of them the choice to leave it to the provider. */
export function buildSizeItems(sizes: readonly DravSandboxSize[], t: TFunction) {
  const sorted = sizes.toSorted((a, b) => a.vcpus - b.vcpus || a.memory_mb - b.memory_mb);
  return [
    ...sorted.map((size) => ({ key: size.slug, label: formatSizeLabel(size, t) })),
    { key: DEFAULT_SIZE_KEY, label: t(I18nKey.DO_AGENTS$SANDBOX_SIZE_DEFAULT) },
  ];
}
