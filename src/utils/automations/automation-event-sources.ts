/*
 * Describes in plain text which webhook events can start an automation, so that an agent can fill
 * in a trigger. What the deployment reports supplies the sources, keys and suggested events; a
 * fixed table of guides adds payload details and a reference trigger for the sources it knows. The
 * text is built one line per source, and a source without a guide or reported keys still gets a
 * line.
 */
import type {
  AutomationCapabilities,
  AutomationEventOption,
} from "#/types/automation-capabilities.ts";

type EventSourceGuide = {
  label: string;
  /** The field of the payload that names the event. */
  eventKeyField: string;
  /** What it sends for a key, as far as filters usually look at it. */
  samplePayload: (key: string) => Record<string, unknown>;
  /** A trigger that is known to work. */
  reference: {
    /**
     * Continues the words "Tested trigger to", so it has to start with a verb in lower case.
     */
    purpose: string;
    /**
     * May be a pattern that is wider than the purpose. `pr:*` also matches other pull request
     * events, and the filter then narrows them to the two it names.
     */
    eventKey: string;
    /** JMESPath. */
    filter: string;
    /** Texts of the filter, and what the user has to put in their place. */
    placeholders: Record<string, string>;
  };
};

/** For the sources whose payloads the page knows. */
export const EVENT_SOURCE_GUIDES: ReadonlyMap<string, EventSourceGuide> = new Map<
  string,
  EventSourceGuide
>([
  [
    "jira_dc",
    {
      label: "Jira Data Center",
      eventKeyField: "webhookEvent",
      // The key has to sit under the field that `eventKeyField` names, because filters compare it
      // there.
      samplePayload: (webhookEvent) => ({
        webhookEvent,
        issue: { key: "PROJ-1", fields: { summary: "Example issue" } },
        comment: { body: "Example comment" },
      }),
      reference: {
        purpose:
          "start when an issue in one project is created with a label or gets that label added",
        eventKey: "jira:issue_*",
        filter:
          "issue.fields.project.key == 'ENG' && ((webhookEvent == 'jira:issue_created' && contains(issue.fields.labels || `[]`, 'velquin')) || (webhookEvent == 'jira:issue_updated' && length(changelog.items[?field == 'labels' && contains(join('', [' ', to_string(toString), ' ']), ' velquin ') && !contains(join('', [' ', to_string(fromString), ' ']), ' velquin ')] || `[]`) > `0`))",
        placeholders: {
          ENG: "the Jira project key",
          velquin: "the label that starts a run",
        },
      },
    },
  ],
  [
    "bitbucket_data_center",
    {
      label: "Bitbucket Data Center",
      eventKeyField: "eventKey",
      samplePayload: (eventKey) => ({
        eventKey,
        pullRequest: {
          id: 1,
          title: "Example pull request",
          toRef: { displayId: "main", repository: { slug: "repo", project: { key: "PROJ" } } },
        },
      }),
      reference: {
        purpose: "review each non-draft pull request opened or updated in one repository",
        eventKey: "pr:*",
        filter:
          "(eventKey == 'pr:opened' || eventKey == 'pr:from_ref_updated') && pullRequest.draft != `true` && join('/', [pullRequest.toRef.repository.project.key, pullRequest.toRef.repository.slug]) == 'ENG/payments'",
        placeholders: {
          "ENG/payments": "the project key and repository slug from the repository's URL",
        },
      },
    },
  ],
]);

type MaybeCapabilities = AutomationCapabilities | null | undefined;

/** Sources are named freely, so a name may be one that every object has. */
function entryOf<Entry>(catalog: Record<string, Entry[]> | undefined, source: string): Entry[] {
  // Without the own-property check, a source called `constructor` would yield the inherited
  // function instead of nothing.
  const entry = catalog && Object.hasOwn(catalog, source) ? catalog[source] : undefined;
  return Array.isArray(entry) ? entry : [];
}

/** The event keys, and patterns of them, that a source delivers; empty when any may come. */
export function reportedEventKeys(capabilities: MaybeCapabilities, source: string): string[] {
  const { eventTypesBySource, eventTypes = [] } = capabilities ?? {};
  // A listing by source is final: a source missing from it gets an empty list and not the flat
  // one.
  if (eventTypesBySource) return entryOf(eventTypesBySource, source);
  // The flat list is credited to `github` alone. Any other source gets an empty list, which the
  // description words as "any event key".
  return source === "github" ? eventTypes : [];
}

export function reportedEventOptions(
  capabilities: MaybeCapabilities,
  source: string,
): AutomationEventOption[] {
  return entryOf(capabilities?.eventOptionsBySource, source);
}

/**
 * Each placeholder has to occur literally in the filter, since the agent is told to replace that
 * text and leave the rest alone. For Jira this gives "Replace ENG with the Jira project key and
 * velquin with the label that starts a run".
 */
function describeGuide({ eventKeyField, reference }: EventSourceGuide): string[] {
  const { purpose, eventKey, filter, placeholders } = reference;
  const replacements = Object.entries(placeholders).map(
    ([text, meaning]) => `${text} with ${meaning}`,
  );
  return [
    `The payload names the event in "${eventKeyField}".`,
    `Tested trigger to ${purpose}: eventKey "${eventKey}" with eventFilter ${filter}`,
    `Replace ${replacements.join(" and ")}; keep the rest of the filter as it is.`,
  ];
}

/**
 * Joins its parts with spaces, so a source stays on one line. Parts with nothing to tell are left
 * out, except the keys, where an empty list means that any key may come.
 */
function describeEventSource(capabilities: AutomationCapabilities, source: string): string {
  const guide = EVENT_SOURCE_GUIDES.get(source);
  const keys = reportedEventKeys(capabilities, source);
  const options = reportedEventOptions(capabilities, source);
  const suggestions = options.map(({ label, key }) => `${label} (${key})`);
  return [
    `* ${source}${guide ? ` (${guide.label})` : ""}:`,
    keys.length > 0 ? `event keys ${keys.join(", ")}.` : "any event key the source delivers.",
    ...(suggestions.length > 0 ? [`Suggested events: ${suggestions.join(", ")}.`] : []),
    ...(guide ? describeGuide(guide) : []),
  ].join(" ");
}

/** Tells an agent which events can start an automation here. */
export function describeEventSources(capabilities: MaybeCapabilities): string {
  // Unknown is kept apart from none: here the agent has to ask the user, while an empty list of
  // sources below rules out event triggers and points to `cron`.
  if (!capabilities) {
    return "This deployment's event sources could not be read. Ask the user which integration delivers the event before filling eventSource, and keep eventKey and eventFilter empty unless they supply them.";
  }
  const { eventSources } = capabilities;
  if (eventSources.length === 0) {
    return 'This deployment delivers no webhook events, so event triggers are unavailable: use triggerKind "cron".';
  }
  return [
    "Event sources on this deployment (use exactly these eventSource values):",
    ...eventSources.map((source) => describeEventSource(capabilities, source)),
  ].join("\n");
}
