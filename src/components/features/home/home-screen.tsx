import { Blocks, Bot, MessageSquare, Server, Settings } from "lucide-react";
import type { ComponentType, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { AppUpdateCard } from "#/components/features/app-version/app-update-card.tsx";
import { useActiveBackend } from "#/contexts/active-backend-context.tsx";
import { useBackendsHealth } from "#/hooks/query/use-backends-health.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { Typography } from "#/ui/typography.tsx";
import { cn } from "#/utils/utils.ts";

const UPCOMING_PAGES = [
  { labelKey: I18nKey.SIDEBAR$CONVERSATIONS, Icon: MessageSquare },
  { labelKey: I18nKey.SIDEBAR$AGENTS, Icon: Bot },
  { labelKey: I18nKey.NAV$CUSTOMIZE, Icon: Blocks },
  { labelKey: I18nKey.SIDEBAR$SETTINGS, Icon: Settings },
];

type RowProps = {
  Icon: ComponentType<{ className?: string }>;
  label: string;
  className?: string;
  /** How it is. */
  children: ReactNode;
};

function Row({ Icon, label, className, children }: RowProps) {
  return (
    <li className={cn("text-muted flex items-center gap-3 px-3 py-2.5", className)}>
      <Icon className="size-4 shrink-0" aria-hidden />
      <span className="min-w-0 flex-1 truncate">{label}</span>
      <span className="text-muted flex items-center gap-2 text-xs">{children}</span>
    </li>
  );
}

function BackendRow() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { backend } = useActiveBackend();
  const isConnected = useBackendsHealth([backend])[backend.id]?.isConnected ?? null;
  const [labelKey, dotClassName] =
    isConnected === null
      ? [I18nKey.ONBOARDING$BACKEND_STATUS_CHECKING, "bg-muted"]
      : isConnected
        ? [I18nKey.ONBOARDING$BACKEND_STATUS_CONNECTED, "bg-status-success"]
        : [I18nKey.ONBOARDING$BACKEND_STATUS_DISCONNECTED, "bg-status-error"];
  return (
    <Row Icon={Server} label={backend.name} className="text-contrast">
      <span className={cn("size-2 rounded-full", dotClassName)} />
      {t(labelKey)}
    </Row>
  );
}

/** What there is already, as long as nobody can start a conversation here. */
export function HomeScreen() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  return (
    <div className="flex min-h-full flex-col items-center justify-center gap-8 p-6">
      <Typography.H1 className="tracking-heading text-center leading-tight">
        {t(I18nKey.ONBOARDING$TITLE)}
      </Typography.H1>
      <div className="flex w-full max-w-sm flex-col gap-3 text-sm">
        <ul className="border-border-subtle divide-border-subtle divide-y rounded-lg border">
          <BackendRow />
          {UPCOMING_PAGES.map(({ labelKey, Icon }) => (
            <Row key={labelKey} Icon={Icon} label={t(labelKey)}>
              {t(I18nKey.NAV$COMING_SOON)}
            </Row>
          ))}
        </ul>
        <AppUpdateCard />
      </div>
    </div>
  );
}
