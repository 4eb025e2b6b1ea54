/*
 * Draws what the model store has noted for a conversation at one anchor event. An entry that names
 * a profile switched to becomes a line saying who switched, with the reason where that kind of
 * switch has one. An entry without one becomes a foldable list of the profiles to choose from.
 */
import { Info } from "lucide-react";
import { useTranslation } from "react-i18next";
import { RichText } from "#/components/shared/rich-text.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { type ModelSwitchEntry, useModelStore } from "#/stores/model-store.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { GenericEventMessage } from "./generic-event-message.tsx";
import { LlmProfileDetails } from "./llm-profile-details.tsx";

/**
 * An initiator without a `reasonLabel` shows no reason, even if the entry carries one.
 */
const SWITCHES = {
  user: { title: I18nKey.MODEL$USER_SWITCHED },
  agent: { title: I18nKey.MODEL$AGENT_SWITCHED, reasonLabel: I18nKey.MODEL$AGENT_SWITCH_REASON },
  router: { title: I18nKey.MODEL$ROUTER_SWITCHED, reasonLabel: I18nKey.MODEL$ROUTER_SWITCH_REASON },
  unknown: { title: I18nKey.MODEL$SWITCHED_TO_PROFILE },
} satisfies Record<string, { title: I18nKey; reasonLabel?: I18nKey }>;

const MARKERS = {
  cmd: <code className="bg-surface-raised text-foreground rounded px-1.5 py-0.5 text-xs" />,
};

function ModelSwitch({ entry }: { entry: ModelSwitchEntry }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // An entry without an initiator counts as `unknown`, which has a title but no label for a
  // reason.
  const { switchedTo = "", initiator = "unknown", reason } = entry;
  // The wider type is needed because `satisfies` keeps the exact shapes: two of them lack
  // `reasonLabel`, and reading it from their union would not compile.
  const texts: { title: I18nKey; reasonLabel?: I18nKey } = SWITCHES[initiator];
  return (
    <div>
      <GenericEventMessage
        titleIcon={<Info aria-hidden size={14} className="shrink-0" />}
        title={
          <RichText i18nKey={texts.title} values={{ name: switchedTo }} components={MARKERS} />
        }
      />
      {texts.reasonLabel && reason?.trim() && (
        <p className="text-muted ps-5 text-sm wrap-break-word whitespace-pre-wrap">
          <span className="font-medium">{t(texts.reasonLabel)}</span> {reason}
        </p>
      )}
    </div>
  );
}

function ProfileChoice({ entry: { id, profiles } }: { entry: ModelSwitchEntry }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  // Without profiles the hint is all there is to read, so the row starts open instead of hiding
  // it.
  const isEmpty = profiles.length === 0;
  return (
    <GenericEventMessage
      disclosureId={`model-${id}`}
      initiallyExpanded={isEmpty}
      title={
        isEmpty
          ? t(I18nKey.MODEL$NO_SAVED_PROFILES)
          : t(I18nKey.MODEL$AVAILABLE_PROFILES, { count: profiles.length })
      }
      details={
        isEmpty ? (
          <p className="text-muted">{t(I18nKey.MODEL$NO_PROFILES_HINT)}</p>
        ) : (
          profiles.map((profile) => (
            <LlmProfileDetails key={profile.name} profile={profile} entryId={id} />
          ))
        )
      }
    />
  );
}

/** What the conversation's models have to tell after an event. */
export function ModelSwitchMessages({
  conversationId,
  anchorEventId,
}: {
  conversationId: string;
  /** Null for what came before any event. */
  anchorEventId: string | null;
}) {
  // Picks the stored list and leaves the filtering to the render. A selector that filtered would
  // return a new array at each call, which looks like a change to a store hook that compares by
  // reference.
  const entries = useModelStore((store) => getOwn(store.entriesByConversation, conversationId));
  // The comparison is strict, so a null anchor finds just the entries whose own anchor is null. An
  // empty `switchedTo` counts as no switch and leads to the profile list.
  return entries
    ?.filter((entry) => entry.anchorEventId === anchorEventId)
    .map((entry) =>
      entry.switchedTo ? (
        <ModelSwitch key={entry.id} entry={entry} />
      ) : (
        <ProfileChoice key={entry.id} entry={entry} />
      ),
    );
}
