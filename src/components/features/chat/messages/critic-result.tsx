/*
 * Turns a critic's score into stars, a percentage and a colour, and lists what the critic noticed
 * in groups that can be opened. The rating is read as data of unknown shape: numbers are forced
 * between 0 and 1, and features that aren't records are dropped, so that a malformed rating can
 * still be drawn. A hint on refinement depends on the settings alone, not on the rating.
 */
import type { CriticResult as Rating } from "@velquin/agent-server-client";
import { ChevronDown, ChevronUp } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useSettings } from "#/hooks/settings/use-settings.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { readText } from "#/utils/conversations/tool-record.ts";
import { isRecord } from "#/utils/data/is-record.ts";
import { useExpansionState, useNestedExpansionKey } from "../steps/expansion.ts";

const STARS = 5;

/**
 * The order here is the order on the screen, and a group with a name that isn't listed isn't
 * shown.
 */
const GROUPS = [
  { name: "agent_behavioral_issues", label: I18nKey.CRITIC$POTENTIAL_ISSUES },
  { name: "infrastructure_issues", label: I18nKey.CRITIC$INFRASTRUCTURE },
  { name: "user_followup_patterns", label: I18nKey.CRITIC$LIKELY_FOLLOWUP },
  { name: "other", label: I18nKey.CRITIC$OTHER },
];

/** Whatever a server sends, between 0 and 1. */
const readShare = (value: unknown): number =>
  typeof value === "number" && Number.isFinite(value) ? Math.min(Math.max(value, 0), 1) : 0;

/** What the critic has noticed, in groups that have something. */
function readGroups({ metadata }: Rating) {
  // With an empty record each lookup below finds nothing, so missing metadata ends as no groups
  // and no button.
  const groups = isRecord(metadata?.categorized_features) ? metadata.categorized_features : {};
  return GROUPS.map(({ name, label }) => {
    const found = groups[name];
    // The plain name stands in when the display name reads as empty.
    const features = (Array.isArray(found) ? found : []).filter(isRecord).map((feature) => ({
      name: readText(feature.display_name) || readText(feature.name),
      probability: readShare(feature.probability),
    }));
    return { label, features };
  }).filter(({ features }) => features.length > 0);
}

/**
 * Each bound belongs to the better look: 0.6 is a success, 0.4 still a warning, 0.39 a danger.
 */
function getScoreLook(score: number): string {
  if (score >= 0.6) return "text-success";
  return score >= 0.4 ? "text-warning" : "text-danger";
}

/**
 * High is bad here, the reverse of the score. The look goes by the exact value but the text is
 * rounded, so 0.698 reads as 70% and is still a warning.
 */
function getFeatureLook(probability: number): string {
  if (probability >= 0.7) return "text-danger font-bold";
  return probability >= 0.5 ? "text-warning" : "text-muted";
}

/** How likely a critic finds it that the agent has done what was wanted. */
export function CriticResult({ criticResult }: { criticResult: Rating }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const { data: settings } = useSettings();
  const { isOpen, toggle } = useExpansionState(useNestedExpansionKey("critic-details"));
  const score = readShare(criticResult.score);
  const percent = `${(score * 100).toFixed(1)}%`;
  // The score is already within 0 and 1, so this stays within 0 and 5. Otherwise one of the two
  // repeats could get a negative count, which throws.
  const filled = Math.round(score * STARS);
  const groups = readGroups(criticResult);
  const verification = settings?.agent_settings.verification;
  // Only an explicit false brings the hint, so it doesn't flash up while the settings are loading.
  const isRefinementOff =
    isRecord(verification) && verification.enable_iterative_refinement === false;
  const Chevron = isOpen ? ChevronUp : ChevronDown;
  return (
    <div data-testid="critic-result" className="text-muted flex flex-col gap-1 pt-3 pb-2 text-xs">
      <div className="flex flex-wrap items-center gap-x-1.5">
        {t(I18nKey.CRITIC$SUCCESS_LIKELIHOOD_LABEL)}
        <span role="img" aria-label={`Score: ${percent}`} className={getScoreLook(score)}>
          {"★".repeat(filled) + "☆".repeat(STARS - filled)}
        </span>
        ({percent})
        {groups.length > 0 && (
          <button
            type="button"
            aria-expanded={isOpen}
            aria-label={t(isOpen ? I18nKey.BUTTON$COLLAPSE_DETAILS : I18nKey.BUTTON$EXPAND_DETAILS)}
            onClick={toggle}
            className="hover:text-foreground cursor-pointer"
          >
            <Chevron aria-hidden size={14} />
          </button>
        )}
      </div>
      {isOpen &&
        groups.map(({ label, features }) => (
          <p key={label}>
            {t(label)}{" "}
            {features.map(({ name, probability }, index) => (
              <span key={index}>
                {index > 0 && " · "}
                <span className={getFeatureLook(probability)}>
                  <bdi>{name}</bdi> ({Math.round(probability * 100)}%)
                </span>
              </span>
            ))}
          </p>
        ))}
      {isRefinementOff && <p>{t(I18nKey.CRITIC$ITERATIVE_REFINEMENT_HINT)}</p>}
    </div>
  );
}
