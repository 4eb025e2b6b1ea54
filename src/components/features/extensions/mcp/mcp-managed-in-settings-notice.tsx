/*
 * Fills the page with a notice in place of the server list, and offers one button that opens the
 * given address in a new tab. It keeps no state and fetches nothing: McpScreen renders it as soon
 * as it has an address to hand over.
 */
import { ExternalLink } from "lucide-react";
import { useTranslation } from "react-i18next";
import { BrandButton } from "#/components/shared/buttons/brand-button.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { extensionModuleEmptyStateClassName } from "#/utils/classes/extension-module-card-classes.ts";
import { cn } from "#/utils/cn.ts";

/** Leads to the page of the cloud on which its MCP servers are kept. */
export function McpManagedInSettingsNotice({ settingsUrl }: { settingsUrl: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // With noopener and noreferrer the new tab gets neither a handle on this window nor its address
  // as referrer. It also means that window.open returns null, so its result can't tell whether a
  // tab was opened.
  return (
    <div
      data-testid="mcp-managed-in-settings"
      className={cn(extensionModuleEmptyStateClassName, "flex flex-col items-center gap-4")}
    >
      <Typography.PageTitle>{t(I18nKey.MCP$MANAGED_IN_SETTINGS_TITLE)}</Typography.PageTitle>
      <Typography.Paragraph className="text-muted max-w-prose">
        {t(I18nKey.MCP$MANAGED_IN_SETTINGS_DESCRIPTION)}
      </Typography.Paragraph>
      <BrandButton
        type="button"
        variant="primary"
        testId="mcp-open-settings"
        startContent={<ExternalLink className="size-4" aria-hidden />}
        onClick={() => window.open(settingsUrl, "_blank", "noopener,noreferrer")}
      >
        {t(I18nKey.MCP$OPEN_MCP_SETTINGS)}
      </BrandButton>
    </div>
  );
}
