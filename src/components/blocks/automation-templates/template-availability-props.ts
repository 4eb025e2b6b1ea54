/** What the active backend offers of the catalogue, by the ids of its automations. */
export type TemplateAvailabilityProps = {
  hiddenAutomationIds: ReadonlySet<string>;
  /** With the integrations that the backend lacks. */
  unlikelyAutomations: ReadonlyMap<string, string[]>;
  /** With the integrations that make them fit. */
  suggestedAutomations: ReadonlyMap<string, string[]>;
};
