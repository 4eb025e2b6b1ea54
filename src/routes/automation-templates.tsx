export { AutomationTemplatesPage as default } from "#/components/features/automations/templates/automation-templates-page.tsx";
export { loadAutomationTemplatesPage as clientLoader } from "#/manifests/load-automation-page.ts";
