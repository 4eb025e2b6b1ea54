export { AutomationDetailPage as default } from "#/components/features/automations/detail/automation-detail-page.tsx";
export { loadAutomationPage as clientLoader } from "#/manifests/load-automation-page.ts";
