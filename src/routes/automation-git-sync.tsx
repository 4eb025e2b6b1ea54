export { GitSyncPage as default } from "#/components/features/automations/git-sync/git-sync-page.tsx";
export { loadAutomationPage as clientLoader } from "#/manifests/load-automation-page.ts";
