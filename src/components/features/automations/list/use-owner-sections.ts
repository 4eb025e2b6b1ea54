/*
 * Sorts automations into sections by owner, each with a title and a place in the order. The hook
 * collects the ids of users, asks for their emails and for the service accounts, and hands both to
 * groupByOwner. That makes one group per distinct owner, merges the service accounts without a
 * known name into one, and sorts by rank and then by title.
 */
import type { TFunction } from "i18next";
import { useTranslation } from "react-i18next";
import { useServiceAccounts } from "#/hooks/automations/use-service-accounts.ts";
import { type MemberEmail, useCloudOrgMemberEmails } from "#/hooks/cloud/use-cloud-org-member.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import type { Automation } from "#/types/automation.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import type { AutomationSection } from "./automation-sections.ts";

type Names = {
  currentUserId: string | null;
  emails: Readonly<Record<string, MemberEmail>>;
  /** Of service accounts, by their ids. */
  accountNames: ReadonlyMap<string, string>;
};

/** The user's own come first, and those of nobody last. */
const RANKS = { me: 0, others: 1, service: 2, nobody: 3 };

type OwnerGroup = AutomationSection & { rank: number; isUnnamed?: boolean };

function describeUser(id: string, { currentUserId, emails }: Names, t: TFunction) {
  // An id without an entry counts as loaded, so the id itself becomes the title, as it does when
  // the email is empty.
  const { email, isLoading = false } = getOwn(emails, id) ?? {};
  const owner = isLoading ? t(I18nKey.HOME$LOADING) : email || id;
  return id === currentUserId
    ? { title: t(I18nKey.AUTOMATIONS$OWNER_YOU, { owner }), rank: RANKS.me }
    : { title: owner, rank: RANKS.others };
}

function toGroup(id: string, automations: Automation[], names: Names, t: TFunction): OwnerGroup {
  const group = { key: `owner:${id}`, automations };
  if (!id) return { ...group, title: t(I18nKey.AUTOMATIONS$NO_OWNER), rank: RANKS.nobody };
  // The first automation speaks for the whole group, which has at least one because the ids come
  // from the automations themselves.
  if (automations[0]?.run_as_kind !== "service") return { ...group, ...describeUser(id, names, t) };
  const name = names.accountNames.get(id);
  return {
    ...group,
    title: name ?? t(I18nKey.AUTOMATIONS$SERVICE_ACCOUNT_LABEL),
    rank: RANKS.service,
    isUnnamed: name === undefined,
  };
}

export function groupByOwner(
  automations: readonly Automation[],
  names: Names,
  t: TFunction,
): AutomationSection[] {
  // Null and undefined share one falsy key, so toGroup finds a single group without an owner.
  const ownerOf = ({ user_id }: Automation) => user_id ?? "";
  const groups = [...new Set(automations.map(ownerOf))].map((id) =>
    toGroup(
      id,
      automations.filter((automation) => ownerOf(automation) === id),
      names,
      t,
    ),
  );
  // Several sections of the same title would tell nobody anything.
  const unnamed = groups.filter(({ isUnnamed }) => isUnnamed);
  const [first] = unnamed;
  if (first && unnamed.length > 1) {
    const ids = new Set(unnamed.flatMap((group) => group.automations.map(({ id }) => id)));
    first.key = "owner:service-accounts";
    // Filtering the whole list keeps its order: if automations 1, 2, 3 belong to accounts x, y, x,
    // the merged section has 1, 2, 3, where joining the groups would give 1, 3, 2.
    first.automations = automations.filter(({ id }) => ids.has(id));
  }
  return groups
    .filter((group) => !group.isUnnamed || group === first)
    .sort((one, other) => one.rank - other.rank || one.title.localeCompare(other.title));
}

/** Null unless they are to be grouped by owner: only then anybody's name is asked for. */
export function useOwnerSections(
  automations: readonly Automation[],
  { enabled, currentUserId }: { enabled: boolean; currentUserId: string | null },
): AutomationSection[] | null {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const userIds = automations.flatMap(({ user_id, run_as_kind }) =>
    user_id && run_as_kind !== "service" ? user_id : [],
  );
  // Hooks have to run on every render, so a disabled call passes no ids here and returns only
  // after the last hook.
  const emails = useCloudOrgMemberEmails(enabled ? userIds : []);
  const { data: accounts = [] } = useServiceAccounts({ enabled });
  if (!enabled) return null;
  const accountNames = new Map(accounts.map(({ id, name }) => [id, name]));
  return groupByOwner(automations, { currentUserId, emails, accountNames }, t);
}
