export { FactoriesListPage as default } from "#/components/features/factories/factories-list-page.tsx";
export { loadAutomationPage as clientLoader } from "#/manifests/load-automation-page.ts";
