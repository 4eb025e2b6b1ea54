export { AppSettingsPage as default } from "#/components/features/settings/app/app-settings-page.tsx";
