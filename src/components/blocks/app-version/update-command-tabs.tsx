/*
 * Shows the update commands as tabs, one per channel, with a button that copies the selected
 * command. The tabs own the selection, and the command below them owns its copied state through
 * useCopyToClipboard. The Docker command gets a host and a slash in front only if
 * CONTAINER_REGISTRY_HOST is not empty, so no stray slash appears without one.
 */
import SiDocker from "@icons-pack/react-simple-icons/icons/SiDocker";
import SiNpm from "@icons-pack/react-simple-icons/icons/SiNpm";
import { Check, Copy } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { TabList } from "#/components/shared/tab-list.tsx";
import { CONTAINER_REGISTRY_HOST } from "#/constants/distribution.ts";
import { useCopyToClipboard } from "#/hooks/page/use-copy-to-clipboard.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { cn } from "#/utils/cn.ts";

/** One for each way in which the app is installed. */
const APP_UPDATE_COMMANDS = [
  {
    channel: "npm",
    labelKey: I18nKey.SETTINGS$VERSION_NPM_RECOMMENDED,
    Logo: SiNpm,
    command: "npm install -g @velquin/agent-tavrel@latest",
  },
  {
    channel: "docker",
    labelKey: I18nKey.SETTINGS$VERSION_DOCKER,
    Logo: SiDocker,
    command: `docker pull ${CONTAINER_REGISTRY_HOST && `${CONTAINER_REGISTRY_HOST}/`}velquin/agent-tavrel:latest`,
  },
] as const;

/**
 * Changing the key with the channel makes React mount a new CopyableCommand, which drops the
 * copied state of the previous tab. Without the key, the second command could appear as copied
 * already.
 */
export function UpdateCommandTabs() {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Holds the entry itself, not its index or channel. Comparing with === works because the entries
  // live in a module constant and keep their identity between renders. The first entry, npm, is
  // selected at the start.
  const [selected, setSelected] = useState<(typeof APP_UPDATE_COMMANDS)[number]>(
    APP_UPDATE_COMMANDS[0],
  );
  return (
    <div className="flex w-full min-w-0 flex-col gap-3">
      <TabList className="border-divider flex gap-4 border-b">
        {APP_UPDATE_COMMANDS.map((entry) => (
          <button
            key={entry.channel}
            type="button"
            role="tab"
            aria-selected={entry === selected}
            onClick={() => setSelected(entry)}
            className={cn(
              "text-muted hover:text-contrast -mb-px flex items-center gap-2 border-b-2 border-transparent pb-2 text-sm",
              entry === selected && "border-contrast text-contrast",
            )}
          >
            <entry.Logo size={14} aria-hidden />
            {t(entry.labelKey)}
          </button>
        ))}
      </TabList>
      {/* Another command has not been copied yet. */}
      <CopyableCommand key={selected.channel} {...selected} />
    </div>
  );
}

/**
 * Shows one command on a single line that scrolls sideways, so a long one is neither wrapped nor
 * cut off.
 */
function CopyableCommand({ channel, command }: { channel: string; command: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // While isCopied is true the button is disabled, and its label and icon both change, so the
  // success is not conveyed by the icon alone.
  const { isCopied, copy } = useCopyToClipboard(command);
  // The fixed ltr direction keeps the command readable in right-to-left languages, where its
  // punctuation could otherwise be displayed out of order.
  return (
    <div
      data-testid={`agent-tavrel-update-command-${channel}`}
      dir="ltr"
      className="border-border-subtle bg-surface-deep flex items-center gap-2 rounded-lg border py-1.5 ps-3 pe-1.5"
    >
      <code className="custom-scrollbar text-contrast min-w-0 flex-1 overflow-x-auto text-xs whitespace-nowrap">
        {command}
      </code>
      <button
        type="button"
        data-testid="copy-to-clipboard"
        disabled={isCopied}
        onClick={() => void copy()}
        aria-label={t(isCopied ? I18nKey.BUTTON$COPIED : I18nKey.SETTINGS$VERSION_COPY_COMMAND)}
        className="text-muted hover:bg-surface-raised hover:text-contrast rounded-md p-1.5"
      >
        {isCopied ? (
          <Check className="text-status-success size-4" aria-hidden />
        ) : (
          <Copy className="size-4" aria-hidden />
        )}
      </button>
    </div>
  );
}
