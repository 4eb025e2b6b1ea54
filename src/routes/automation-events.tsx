export { AutomationEventsPage as default } from "#/components/features/automations/events/automation-events-page.tsx";
export { loadAutomationEventsPage as clientLoader } from "#/manifests/load-automation-page.ts";
